import type { Texts } from './texts'

/** Texts that several modules share. */
export const labels = {
  all: { ru: 'Все', en: 'All', ky: 'Баары', uz: 'Hammasi' },
  lesson: { ru: 'Уроки', en: 'Lessons', ky: 'Сабактар', uz: 'Darslar' },
  test: { ru: 'Тесты', en: 'Tests', ky: 'Тесттер', uz: 'Testlar' },
  plan: { ru: 'Учебные планы', en: 'Study plans', ky: 'Окуу пландары', uz: 'Oʻquv rejalari' },
  quest: { ru: 'Квесты', en: 'Quests', ky: 'Квесттер', uz: 'Kvestlar' },
  dialog: { ru: 'Диалоги', en: 'Dialogues', ky: 'Диалогдор', uz: 'Dialoglar' },
  news: { ru: 'Новости', en: 'News', ky: 'Жаңылыктар', uz: 'Yangiliklar' },
  pulse: { ru: 'Пульс', en: 'Pulse', ky: 'Пульс', uz: 'Puls' },
  community: { ru: 'Сообщества', en: 'Communities', ky: 'Жамааттар', uz: 'Hamjamiyatlar' },
  people: { ru: 'Сотрудники', en: 'Employees', ky: 'Кызматкерлер', uz: 'Xodimlar' },
  name: {
    ru: 'Имя или фамилия',
    en: 'First or last name',
    ky: 'Аты же фамилиясы',
    uz: 'Ismi yoki familiyasi',
  },
} satisfies Record<string, Texts>
