import type { InterceptorRule } from '@/core/links/rules'

const result = { name: 'test-result', params: { testId: 'regex.$1', resultId: 'regex.$2' } }

export const lessonLinks: InterceptorRule[] = [
  {
    title: 'Все уроки',
    example: '/study/lessons',
    regex: /^\/study\/lessons$/,
    path: '/lessons',
  },
  {
    title: 'Все уроки / Моё обучение',
    example: '/study/personal_study/lesson',
    regex: /^\/study\/personal_study\/lesson$/,
    path: '/lessons',
  },
  {
    title: 'Все уроки. N страница',
    example: '/study/lessons/page/2',
    regex: /^\/study\/lessons\/page\/\d+$/,
    path: '/lessons',
  },
  {
    title: 'Категория уроков',
    example: '/study/lessons/category/3',
    regex: /^\/study\/lessons\/category\/(\d+)$/,
    path: '/lessons/category/$1',
  },
  {
    title: 'v2 Тест привязанный к уроку',
    example: '/study/lessons/test/84zgql2wgml5kxdv',
    regex: /^\/study\/lessons\/test\/([\w\d]+)$/,
    path: '/test/$1',
  },
  {
    title: 'Конкретный урок',
    example: '/study/lessons/mzk093lx3gly2jxo',
    regex: /^\/study\/lessons\/([\w\d]+)$/,
    path: '/lesson/$1',
  },
  {
    title: 'Тест привязанный к уроку',
    example: '/study/lessons/n8yez1g5p6r3j5d2/test',
    regex: /^\/study\/lessons\/([\w\d]+)\/test$/,
    path: '/lesson/$1',
  },
  {
    title: 'Scorm привязанный к уроку',
    example: '/study/lessons/2en8lx4qdo0576qm/scorm',
    regex: /^\/study\/lessons\/([\w\d]+)\/scorm$/,
    path: '/lesson/$1',
  },
  {
    title: 'v2 Scorm привязанный к уроку',
    example: '/study/lessons/scorm/2en8lx4qdo0576qm',
    regex: /^\/study\/lessons\/scorm\/([\w\d]+)$/,
    path: '/lesson/$1',
  },
  {
    title: 'Результат теста привязанного к уроку',
    example: '/study/lessons/n8yez1g5p6r3j5d2/test/result/1768',
    regex: /^\/study\/lessons\/([0-9A-z]+)\/test\/result\/([0-9A-z]+)$/,
    route: result,
  },
  {
    title: 'v2 Результат теста привязанного к уроку',
    example: '/study/lessons/test/n8yez1g5p6r3j5d2/result/1911',
    regex: /^\/study\/lessons\/test\/([0-9A-z]+)\/result\/([0-9A-z]+)$/,
    route: result,
  },
]
