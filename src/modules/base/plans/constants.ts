/** Tabs of the development plans, by the portal's names. */
export type PlansTabId = 'my_goals' | 'my_plans' | 'my_competencies' | 'my_team' | 'employees'

/** Lists of goals and of plans. */
export type PlansListType = 'active' | 'completed'

/** Props of a person's page, read from its route. */
export interface PersonPageProps {
  tab: 'my_goals' | 'my_plans' | 'my_competencies'
  /** An employee of the manager; undefined on the user's own pages. */
  userId?: string
  listType: PlansListType
}

export type PersonTabProps = Omit<PersonPageProps, 'tab'>
