/** Tabs of the development plans, by the portal's names. */
export type PlansTabId = 'my_goals' | 'my_plans' | 'my_competencies' | 'my_team' | 'employees'

/** Lists of goals and of plans. */
export type PlansListType = 'active' | 'completed'

/** Which person's page a route shows, and what on it. */
export interface PersonPageProps {
  tab: 'my_goals' | 'my_plans' | 'my_competencies'
  /** Somebody of the manager's people; nobody: the user's own page. */
  userId?: string
  listType: PlansListType
}

/** What a tab of the person's page is given. */
export type PersonTabProps = Omit<PersonPageProps, 'tab'>
