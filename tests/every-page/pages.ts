import type { Page } from '@playwright/test'
import { signIns } from '../../portal/people'

const addresses = (
  process.env.PAGES ??
  `/ /search /notifications /profile/me /profile/me/posts /profile/user/5 /badges
  /settings /statistic /news /news/41 /lessons /lesson/lbx2s /tests /test/51 /test/53 /study /study?category=plan /study?category=test /plan /plan/216
  /dialogs /dialog/36/start /quiz/215 /quests /quest/student/176 /quest/student/176/stage/1761 /quest/mentor/181
  /quest/mentor/181/student/23 /tasks /task/17712 /events /event/16 /event/19 /pulse /blogs /blogs/500 /blogs/edit/499 /community
  /community/1 /stars /stars/results /stars/user/12 /birthday /birthday/today /birthday/user/3 /rating /brainbattle
  /library /library/category/5 /library/folder/12 /documents /document/27 /helpful-resources /plans/my_goals /plans/my_competencies
  /plans/my_plans /plans/my_team /plans/employees /plans/team/3/my_goals /feedback360 /feedback360/assessment
  /feedback360/assessment_info /checklists /checklists/my /checklists/team/14 /photoreports /photoreports/my/department/1
  /photoreports/inspect/department/2 /team /team/173 /efficiency /catalog /catalog/1 /catalog/cart /catalog/orders /saved
  /notification-manager /polls /about /account /tech-support /blogs/edit /blogs/user/5 /community/1/new /community/3 /plan/217
  /dialog/36 /quiz /quests?category=mentor /event/20 /photoreports/my/department/1/report/130 /team/160 /team/173/user/3
  /statistic/score /rating/score /feedback360/evaluating /feedback360/team /checklists/assigned /birthday/congratulation/1
  /test/52 /tilda/dunes`
).split(/\s+/)

/** Who uses them: `SIGN_IN=administrator`. `PAGES='/news /pulse'` tries only these pages. */
export const person = signIns[(process.env.SIGN_IN ?? 'manager') as keyof typeof signIns]

/** Journeys side by side, each with some of the pages. */
export const groups = 8
export const pagesOf = (group: number) => addresses.filter((_, i) => i % groups === group)

/** The visible texts outside of the menu. */
export const textsOf = (page: Page) =>
  page.evaluate(() => {
    const texts: string[] = []
    const walk = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (walk.nextNode()) {
      const text = walk.currentNode.textContent!.trim()
      const parent = walk.currentNode.parentElement
      if (!text || !parent?.checkVisibility()) continue
      if (!parent.closest('script, style, ion-menu, [role=status]')) texts.push(text.slice(0, 50))
    }
    return [...new Set(texts)]
  })

/** What is in the first list only. */
export const only = (a: readonly string[], b: readonly string[]) =>
  a.filter((text) => !b.includes(text))
