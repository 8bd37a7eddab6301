import { dayOf, daysAgo, inDays } from './times'

/** Accounts of the example company, each for another case. */
export const signIns = {
  /** Runs a shop and its team of seven. */
  manager: { login: 'sokolova', password: 'Bereg2024' },
  /** An ordinary employee of that shop. */
  employee: { login: 'vorontsov', password: 'Bereg2024' },
  /** Has all rights, including notification settings. */
  administrator: { login: 'zhuravleva', password: 'Bereg2024' },
  /** Has a birthday today and gets the portal's greeting. */
  birthday: { login: 'belkina', password: 'Bereg2024' },
  /** Started today and gets the welcome presentation. */
  newcomer: { login: 'orlov', password: 'Bereg2024' },
  /** Needs a code from an e-mail. */
  secondFactor: { login: 'vetrov', password: 'Bereg2024' },
  /** Needs a code, too, whose e-mail takes 90 seconds. */
  slowMail: { login: 'fomina', password: 'Bereg2024' },
  /** Must change the password first. */
  oldPassword: { login: 'klimova', password: 'Bereg2023' },
  /** Locked for 15 minutes from the start, after too many attempts. */
  locked: { login: 'ershov', password: 'Bereg2024' },
  /** Reviews the app for a store: reviewer@bereg.example belongs to the build's trusted accounts. */
  storeReviewer: {
    login: 'reviewer',
    password: 'Bereg2024',
  },
}

export const exampleSignIn = signIns.manager

export interface Avatar {
  id: number
  /** Path on the portal. */
  image: string
}

export interface Person {
  id: number
  firstName: string
  lastName: string
  email: string
  login: string
  phone: string
  password: string
  passwordChanged: Date
  /** Signs in with a code from an e-mail. */
  hasSecondFactor: boolean
  /** Seconds until an e-mail arrives. */
  mailDelay: number
  position: string
  department: string
  city: string
  /** As "1990-04-17". */
  birthday: string
  managerId: number | null
  /** Rights by their names on the portal. */
  permissions: string[]
  isAdministrator: boolean
  deleted: boolean
  online: boolean
  score: number
  karma: number
  balance: number
  badges: string[]
  statusId: number | null
  avatars: Avatar[]
  avatarId: number | null
  socialTg: string
  socialVk: string
}

/**
 * A birthday so many days from today, so that every start has birthdays. Read by getters: midnight may pass between
 * two starts. The year must be a leap year, as only those have every day.
 */
function birthdayIn(days: number, leapYear: number): string {
  return `${leapYear}-${dayOf(inDays(days)).slice(5)}`
}

const office = 'Офис'
const lighthouse = 'Магазин «Маяк»'
const embankment = 'Магазин «Набережная»'
const warehouse = 'Склад'

type Row = Partial<Person> & Pick<Person, 'firstName' | 'lastName' | 'login' | 'position'>

/** In the order of their ids, from 1. */
const rows: Row[] = [
  {
    ...signIns.manager,
    firstName: 'Анна',
    lastName: 'Соколова',
    position: 'Управляющая магазином',
    department: lighthouse,
    birthday: '1988-09-14',
    managerId: 7,
    permissions: ['discuss_post'],
    score: 1240,
    karma: 86,
    balance: 560,
    badges: ['mentor', 'year', 'idea'],
    avatars: [
      { id: 10, image: '/picture/face/1.svg' },
      { id: 11, image: '/picture/cover/anna.svg' },
    ],
    socialTg: 'https://social.example/anna',
  },
  {
    ...signIns.employee,
    firstName: 'Илья',
    lastName: 'Воронцов',
    position: 'Продавец-консультант',
    department: lighthouse,
    birthday: '1999-02-03',
    managerId: 1,
    score: 380,
    karma: 21,
    balance: 140,
    badges: ['start'],
  },
  {
    ...signIns.birthday,
    firstName: 'Марина',
    lastName: 'Белкина',
    position: 'Старший продавец',
    department: lighthouse,
    get birthday() {
      return birthdayIn(0, 1992)
    },
    managerId: 1,
    score: 905,
    karma: 64,
    balance: 320,
    badges: ['year', 'service'],
  },
  {
    ...signIns.administrator,
    firstName: 'Ольга',
    lastName: 'Журавлёва',
    position: 'Руководитель обучения',
    department: office,
    birthday: '1985-06-21',
    managerId: 7,
    permissions: ['discuss_post'],
    isAdministrator: true,
    score: 1510,
    karma: 93,
    balance: 710,
    badges: ['mentor', 'year'],
  },
  {
    ...signIns.secondFactor,
    firstName: 'Роман',
    lastName: 'Ветров',
    position: 'Системный администратор',
    department: office,
    birthday: '1990-11-30',
    managerId: 7,
    hasSecondFactor: true,
    score: 470,
    karma: 35,
  },
  {
    ...signIns.oldPassword,
    firstName: 'Дарья',
    lastName: 'Климова',
    position: 'Маркетолог',
    department: office,
    get birthday() {
      return birthdayIn(3, 1996)
    },
    managerId: 7,
    passwordChanged: daysAgo(120),
    score: 655,
    karma: 48,
    badges: ['idea'],
  },
  {
    firstName: 'Виктор',
    lastName: 'Лавров',
    login: 'lavrov',
    position: 'Генеральный директор',
    department: office,
    birthday: '1976-01-19',
    score: 820,
    karma: 77,
    badges: ['year'],
  },
  {
    ...signIns.locked,
    firstName: 'Павел',
    lastName: 'Ершов',
    position: 'Кладовщик',
    department: warehouse,
    birthday: '1983-12-08',
    managerId: 16,
    score: 210,
    karma: 12,
  },
  {
    ...signIns.storeReviewer,
    firstName: 'Алексей',
    lastName: 'Гостев',
    position: 'Проверка приложения',
    department: office,
    avatars: [],
  },
  {
    ...signIns.newcomer,
    firstName: 'Никита',
    lastName: 'Орлов',
    position: 'Стажёр',
    department: lighthouse,
    birthday: '2002-07-27',
    managerId: 1,
    avatars: [],
  },
  {
    firstName: 'Тимур',
    lastName: 'Сафин',
    login: 'safin',
    position: 'Продавец-консультант',
    department: lighthouse,
    get birthday() {
      return birthdayIn(-2, 2000)
    },
    managerId: 1,
    score: 540,
    karma: 39,
    statusId: 3,
  },
  {
    firstName: 'Светлана',
    lastName: 'Крылова',
    login: 'krylova',
    position: 'Кассир',
    department: lighthouse,
    birthday: '1979-03-11',
    managerId: 1,
    score: 415,
    karma: 58,
  },
  {
    firstName: 'Егор',
    lastName: 'Мельников',
    login: 'melnikov',
    position: 'Продавец-консультант',
    department: lighthouse,
    birthday: '2000-10-05',
    managerId: 1,
    score: 290,
    karma: 17,
    avatars: [],
  },
  {
    firstName: 'Айгуль',
    lastName: 'Асанова',
    login: 'asanova',
    position: 'Управляющая магазином',
    department: embankment,
    city: 'Казань',
    birthday: '1986-08-02',
    managerId: 7,
    permissions: ['discuss_post'],
    score: 1185,
    karma: 81,
    badges: ['mentor', 'service'],
  },
  {
    firstName: 'Глеб',
    lastName: 'Тихонов',
    login: 'tikhonov',
    position: 'Продавец-консультант',
    department: embankment,
    city: 'Казань',
    get birthday() {
      return birthdayIn(0, 1996)
    },
    managerId: 14,
    score: 610,
    karma: 44,
  },
  {
    firstName: 'Сергей',
    lastName: 'Панин',
    login: 'panin',
    position: 'Начальник склада',
    department: warehouse,
    birthday: '1974-05-16',
    managerId: 7,
    score: 730,
    karma: 52,
    badges: ['year'],
  },
  {
    firstName: 'Юлия',
    lastName: 'Романова',
    login: 'romanova',
    position: 'Дизайнер интерьеров',
    department: embankment,
    city: 'Казань',
    birthday: '1993-04-09',
    managerId: 14,
    score: 880,
    karma: 71,
    badges: ['idea', 'service'],
    statusId: 1,
  },
  {
    firstName: 'Камила',
    lastName: 'Юсупова',
    login: 'yusupova',
    position: 'Кассир',
    department: embankment,
    city: 'Казань',
    birthday: '1998-12-24',
    managerId: 14,
    score: 345,
    karma: 26,
  },
  {
    firstName: 'Артём',
    lastName: 'Зайцев',
    login: 'zaytsev',
    position: 'Водитель погрузчика',
    department: warehouse,
    birthday: '1991-06-30',
    managerId: 16,
    score: 155,
    karma: 19,
    avatars: [],
  },
  {
    ...signIns.slowMail,
    firstName: 'Наталья',
    lastName: 'Фомина',
    hasSecondFactor: true,
    mailDelay: 90,
    position: 'Бухгалтер',
    department: office,
    birthday: '1981-02-17',
    managerId: 7,
    score: 505,
    karma: 40,
    statusId: 2,
  },
  {
    firstName: 'Кирилл',
    lastName: 'Дроздов',
    login: 'drozdov',
    position: 'Тренер по продажам',
    department: office,
    birthday: '1989-10-22',
    managerId: 4,
    permissions: ['discuss_post'],
    score: 1330,
    karma: 90,
    badges: ['mentor', 'idea'],
  },
  {
    firstName: 'Елена',
    lastName: 'Громова',
    login: 'gromova',
    position: 'Специалист по персоналу',
    department: office,
    get birthday() {
      return birthdayIn(9, 1992)
    },
    managerId: 4,
    score: 760,
    karma: 69,
  },
  {
    firstName: 'Максим',
    lastName: 'Ильин',
    login: 'ilyin',
    position: 'Продавец-консультант',
    department: embankment,
    city: 'Казань',
    birthday: '1996-01-28',
    managerId: 14,
    score: 430,
    karma: 33,
  },
  {
    firstName: 'Вера',
    lastName: 'Осипова',
    login: 'osipova',
    position: 'Флорист',
    department: embankment,
    city: 'Казань',
    get birthday() {
      return birthdayIn(-5, 1988)
    },
    managerId: 14,
    score: 590,
    karma: 62,
    badges: ['service'],
  },
  {
    firstName: 'Борис',
    lastName: 'Чижов',
    login: 'chizhov',
    position: 'Продавец-консультант',
    department: lighthouse,
    birthday: '1984-11-03',
    deleted: true,
    avatars: [],
  },
]

export function examplePeople(): Person[] {
  return structuredClone(rows).map((row, index) => {
    const id = index + 1
    const avatars = [{ id: id * 10, image: `/picture/face/${id}.svg` }]
    const person: Person = {
      id,
      email: `${row.login}@bereg.example`,
      phone: `+7900555${String(1000 + id * 37)}`,
      // Only the people in `signIns` can sign in.
      password: crypto.randomUUID(),
      passwordChanged: daysAgo(20),
      hasSecondFactor: false,
      mailDelay: 0,
      department: office,
      city: 'Санкт-Петербург',
      birthday: '1990-01-01',
      managerId: null,
      permissions: [],
      isAdministrator: false,
      deleted: false,
      online: !row.deleted && id % 3 === 1,
      score: 0,
      karma: 0,
      balance: 0,
      badges: [],
      statusId: null,
      avatars,
      avatarId: null,
      socialTg: '',
      socialVk: '',
      ...row,
    }
    return { ...person, avatarId: person.avatars[0]?.id ?? null }
  })
}

export function fullName({ firstName, lastName }: Person): string {
  return `${firstName} ${lastName}`
}
