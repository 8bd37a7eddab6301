import { defineStore } from 'pinia'
import { coerceTo, withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import type { TildaPageData } from './page-document'

export const useTildaStore = defineStore('tilda', {
  actions: {
    async getData(id: Id): Promise<TildaPageData> {
      const { data } = await portalHttpClient.get<{ data: TildaPageData & { id?: Id } }>(
        portalPath`/api/v1/tilda/${id}`,
      )
      return coerceTo({ title: '', js: [], css: [], html: '' }, withId(data.data, id))
    },
  },
})
