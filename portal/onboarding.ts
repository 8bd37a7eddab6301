/*
 * Shows introductory slides to the people who haven't finished them yet. Each presentation carries
 * its own list of waiting people: the first handler picks the presentations by it, and the second
 * takes the person off it, after which the presentation is no longer offered.
 */
import { findById, portalModule, signedIn } from './http'
import type { Person } from './world'

interface Slide {
  id: number
  video?: { url?: string; data?: { video: { src: string } }; description?: string }
  /** Path on the portal. */
  image?: string
  title?: string
  text: string
}

export interface Presentation {
  id: number
  buttonText: string
  slides: Slide[]
  /** Address of the last button. */
  url?: string
  /** People who haven't seen it, by id. */
  waiting: number[]
}

export function examplePresentations(people: Person[]): Presentation[] {
  // The position has to match this text exactly, so a renamed position would leave nobody waiting.
  const newcomers = people.filter(({ position }) => position === 'Стажёр')
  return [
    {
      id: 1,
      buttonText: 'Начать обучение',
      url: '/study',
      waiting: newcomers.map(({ id }) => id),
      slides: [
        {
          id: 1,
          image: '/picture/cover/welcome.svg',
          title: 'Добро пожаловать на берег!',
          text: '<p>Здесь учатся, узнают новости и находят нужных людей. Покажем самое важное за минуту.</p>',
        },
        {
          id: 2,
          image: '/picture/cover/first-week.svg',
          title: 'Первая неделя',
          text: '<p>В разделе «Обучение» вас ждёт короткий курс для новичков. За каждый пройденный урок начисляются баллы.</p>',
        },
        {
          id: 3,
          image: '/picture/cover/people.svg',
          title: 'Вы не одни',
          text: '<p>Ваш наставник — <b>Анна Соколова</b>. Пишите ей в мессенджере с любыми вопросами.</p>',
        },
      ],
    },
  ]
}

export const onboarding = portalModule()

onboarding.get('/api/v1/onboarding/actual', (c) => {
  const me = signedIn(c)
  const { world, origin } = c.var
  // The waiting list stays on the server, and the url is given only on completion. Images are
  // stored as paths, so the origin is put in front; a slide without an image gets no such key.
  const presentations = world.presentations
    .filter(({ waiting }) => waiting.includes(me.id))
    .map(({ id, buttonText, slides }) => ({
      id,
      buttonText,
      slides: slides.map(({ image, ...slide }) => ({
        ...slide,
        ...(image && { image: origin + image }),
      })),
    }))
  return c.json({ presentations })
})

onboarding.get('/api/v1/onboarding/complete/:id', (c) => {
  const me = signedIn(c)
  const presentation = findById(c, c.var.world.presentations)
  // For someone who isn't waiting the list stays as it is, so completing twice gives the same
  // answer.
  presentation.waiting = presentation.waiting.filter((waiting) => waiting !== me.id)
  return c.json({ result: true, url: presentation.url })
})
