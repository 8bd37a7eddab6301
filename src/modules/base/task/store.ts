import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { toArray, withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { messagesIn } from '@/patterns/tasks/task'
import { tasks, type TaskAnswer, type TaskRecord } from './task'

export const useTaskStore = defineStore('task', {
  actions: {
    async getTaskById(id: Id): Promise<TaskRecord> {
      const { data } = await portalHttpClient.get<{ task: TaskRecord }>(
        portalPath`/api/v1/task/${id}`,
      )
      const task = withId(data.task, id)
      tasks.put({ ...task, messages: toArray(task.messages, { author: {} }) })
      return task
    },

    async sendTask({ id, message }: TaskAnswer) {
      const form = new FormData()
      if (message.text) form.append('text', message.text)
      for (const file of message.files) form.append('files[]', String(file.id))
      const { data } = await portalHttpClient.post<object>(portalPath`/api/v1/task/${id}`, form, {
        ifUnanswered: checkSaved(async () => {
          const { status } = await this.getTaskById(id)
          return ['in_progress', 'redo'].includes(status.status ?? '') ? undefined : {}
        }),
      })
      const task = tasks.get(id)
      if (!task) return
      const sentMessages = messagesIn(data)
      tasks.put({
        id,
        status: { status: 'checking' },
        messages: [...sentMessages, ...task.messages],
      })
      if (sentMessages.length === 0) await this.getTaskById(id).catch(() => {})
    },
  },
})
