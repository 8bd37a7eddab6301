import { defineStore } from 'pinia'
import { checkSavedInList } from '@/core/offline/check-saved-in-list'
import { hasSameWords } from '@/core/offline/same-words'
import { restartSnapshot } from '@/core/offline/restart-snapshot'
import { toArray, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import {
  deletions,
  emptyList,
  hasMoreAfter,
  putPage,
  shortened,
  type Page,
  type Pagination,
} from '@/patterns/lists/paged'
import type { Department, DepartmentCard, DepartmentOrder, DepartmentsTab } from './department'
import { reports, type PhotoReport, type ReportStatus } from './report'

const base = '/api/v1/photo-report'

interface ListAnswer<Item> {
  data: { items: Item[]; pagination: Pagination } | null
}

export interface DepartmentsQuery extends DepartmentOrder {
  tab?: string
  search: string
}

export interface ReportsQuery {
  departmentId: Id
  status: ReportStatus | 'all'
  title: string
}

async function fetchReports({ departmentId, ...params }: ReportsQuery & { page: number }) {
  const { data } = await portalHttpClient.get<ListAnswer<PhotoReport>>(
    portalPath`/api/v1/photo-report/departments/${departmentId}/reports`,
    { params: { direction: 'DESC', sort: 'start', ...params } },
  )
  return data.data
}

const snapshot: () => { records?: PhotoReport[] } = restartSnapshot('photoreports', () => {
  const { queries, departments, cards, reports: list } = usePhotoReportsStore()
  const shown = shortened(list)
  return {
    queries,
    departments: shortened(departments, (id) => id in cards),
    cards,
    reports: shown,
    records: shown.items.flatMap((id) => reports.get(id) ?? []),
  }
})

/** Departments and the lists of their reports. A report's content is in report-store.ts. */
export const usePhotoReportsStore = defineStore('photoreports', {
  persist: ['tabs'],
  state() {
    const { records = [], ...lists } = snapshot()
    reports.put(records.filter(({ id }) => !reports.get(id)))
    return {
      tabs: [] as DepartmentsTab[],
      /** The current query of each list, as JSON. */
      queries: { departments: '', reports: '' },
      departments: emptyList<Department>(),
      cards: {} as Record<string, DepartmentCard>,
      reports: emptyList<Id>(),
      ...lists,
    }
  },
  getters: {
    /** The last filter and search in a department's reports, unless another department was opened since. */
    lastReportsQuery: (state) => (id: Id) => {
      const query = JSON.parse(state.queries.reports || '{}') as Partial<ReportsQuery>
      return sameId(query.departmentId, id) ? query : undefined
    },
  },
  actions: {
    /** Starts an empty list if the tab, order or search text has changed. */
    startList(list: 'departments' | 'reports', query: DepartmentsQuery | ReportsQuery) {
      const key = JSON.stringify(query)
      if (this.queries[list] === key) return
      this.queries[list] = key
      if (list === 'departments') this.departments = emptyList()
      else this.reports = emptyList()
    },

    async getTabs() {
      const { data } = await portalHttpClient.get<{ tabs?: DepartmentsTab[] | null }>(
        `${base}/departments/tabs`,
      )
      this.tabs = data.tabs ?? []
      return this.tabs
    },

    async getDepartments(params: DepartmentsQuery & { page: number }): Promise<Page<Department>> {
      const { data } = await portalHttpClient.get<ListAnswer<Department>>(`${base}/departments`, {
        params,
      })
      return {
        items: toArray(data.data?.items, { new: false }),
        hasMore: hasMoreAfter(data.data?.pagination),
      }
    },

    async getDepartment(id: Id): Promise<DepartmentCard> {
      const { data } = await portalHttpClient.get<{ data: DepartmentCard }>(
        portalPath`/api/v1/photo-report/departments/${id}`,
      )
      const card = withId({ ...data.data }, id)
      this.cards[id] = card
      return card
    },

    async getReports(query: ReportsQuery & { page: number }): Promise<Page<Id>> {
      return putPage(reports.put, await fetchReports(query))
    },

    async createReport({
      departmentId,
      ...report
    }: {
      departmentId: Id
      title: string
      template: Id
    }): Promise<Id> {
      const { data } = await portalHttpClient.post<{ report: PhotoReport }>(
        portalPath`/api/v1/photo-report/departments/${departmentId}/reports`,
        toFormData(report),
        {
          ifUnanswered: checkSavedInList<PhotoReport, { report: PhotoReport }>({
            list: async (page) =>
              (await fetchReports({ departmentId, status: 'all', title: report.title, page })) ??
              {},
            isSame: ({ title }) => hasSameWords(title, report.title),
            answer: (report) => ({ report }),
            record: 'report',
          }),
        },
      )
      reports.put(data.report)
      const { id } = data.report
      // The new report is listed even if the user returns offline. Meanwhile another department may be open.
      const isListed = this.reports.items.some((listed) => sameId(listed, id))
      if (!isListed && this.lastReportsQuery(departmentId)) this.reports.items.unshift(id)
      return id
    },

    async deleteReport(id: Id) {
      await portalHttpClient.delete(portalPath`/api/v1/photo-report/reports/${id}`)
      this.reports.items = this.reports.items.filter((listed) => !sameId(listed, id))
      reports.remove(id)
      deletions.value += 1
    },

    /** The rules for photos, as HTML. */
    async getManual(): Promise<string> {
      const { data } = await portalHttpClient.get<{ manualText?: string | null }>(`${base}/manual`)
      return data.manualText ?? ''
    },
  },
})
