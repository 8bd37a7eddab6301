import { computed, effectScope, shallowReactive, shallowRef, watch } from 'vue'
import { draftsWithFiles, forgetFilesOf } from '@/core/drafts/files'
import { serialQueue } from '@/core/serial-queue'
import { sendQuery } from '@/core/offline/send-query'
import { showError } from '@/core/portal/show-error'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { useUploads } from '@/patterns/files/use-uploads'
import type { FileItem } from '@/ui/files/file'
import { answersDraft, useChecklistsStore, type ExamAddress } from './store'

const all = shallowReactive(new Map<string, ReturnType<typeof createAnswerFile>>())

const draftOf = (exam: ExamAddress, questionId: Id | '') => `${answersDraft(exam)}/${questionId}`
const filesOf = (exam: ExamAddress) =>
  [...all].flatMap(([draft, { uploads }]) => (draft.startsWith(draftOf(exam, '')) ? uploads : []))

/**
 * The file that answers a question. Its upload continues after leaving the block or the page, as photos
 * are often taken without a network.
 */
export function answerFile(exam: ExamAddress, questionId: Id): ReturnType<typeof createAnswerFile> {
  const draft = draftOf(exam, questionId)
  const existing = all.get(draft)
  if (existing) return existing
  const file = effectScope(true).run(() => createAnswerFile(exam, questionId, draft))!
  all.set(draft, file)
  return file
}

/** Continues uploads after a restart, whatever page is open. */
export function resumeDrafts(drafts: string[]): void {
  for (const draft of drafts) {
    const [, userId = '', examId = '', questionId = ''] = draft.split('/')
    answerFile({ userId, examId }, questionId)
  }
}
export const resumeFiles = async (exam: ExamAddress) =>
  resumeDrafts(await draftsWithFiles(draftOf(exam, '')))

/** The unfinished uploads of a checklist. */
export const runningUploads = (exam: ExamAddress) => filesOf(exam).flatMap(({ running }) => running)

/** Whether the portal has refused the file of a question. */
export const isFileRefused = (exam: ExamAddress, questionId: Id) =>
  all.get(draftOf(exam, questionId))?.uploads.running.some(({ refusal }) => refusal)

export function retryFiles(exam: ExamAddress): void {
  for (const { running, retry } of filesOf(exam)) {
    for (const { id, hasFailed } of running) if (hasFailed) void retry(id)
  }
}

/** Cancels the uploads of a cleared or published checklist. */
export function discardFiles(exam: ExamAddress): void {
  for (const uploads of filesOf(exam)) uploads.discard()
  void forgetFilesOf(draftOf(exam, ''))
}

/** The name of a checklist in messages on other pages: the module and the employee. */
export async function nameOf(exam: ExamAddress): Promise<string> {
  const store = useChecklistsStore()
  if (!store.exams[exam.examId]) await store.getChecklistView(exam).catch(() => {})
  const employee = store.exams[exam.examId]?.user.name
  return [t('checklists.module.title'), employee].filter(Boolean).join(', ')
}

/** Uploads one file at a time, as photos are large. */
const uploadQueue = serialQueue()

function createAnswerFile(exam: ExamAddress, questionId: Id, draft: string) {
  const store = useChecklistsStore()
  const stored = () => store.questionOf(exam, questionId)?.files?.[0] ?? null
  /** A new file as the phone knows it, until the portal's record arrives. */
  const lastShown = shallowRef<FileItem | null>(null)
  const file = computed(() => {
    const value = store.answersOf(exam)[questionId]?.value
    return value === undefined || sameId(stored()?.id, String(value)) ? stored() : lastShown.value
  })
  // "No information" removes the file from the portal's answer; it is shown again when unchecked.
  watch(file, (shown) => shown && (lastShown.value = shown), { immediate: true, flush: 'sync' })

  const files = computed({
    get: () => (file.value ? [file.value] : []),
    set(chosenFiles) {
      const chosen = chosenFiles.at(-1) ?? null
      lastShown.value = chosen
      const entry = store.answersOf(exam)[questionId]
      store.keepAnswer(exam, questionId, { ...entry, value: chosen?.id ?? null })
      void sendQuery('set', store.submitKeptAnswers, exam, { isAutosave: true }).catch(
        async (error) => showError(error, undefined, await nameOf(exam)),
      )
    },
  })
  const uploads = useUploads({
    files,
    draft,
    types: ['.jpg', '.jpeg', '.png', '.pdf', '.doc', '.docx', '.xls', '.xlsx'],
    size: 0,
    about: () => nameOf(exam),
    async upload(file, options): Promise<FileItem> {
      const id = await uploadQueue(() => store.uploadChecklistFile({ file, ...options }))
      return { id, name: file.name, size: file.size, link: '' }
    },
  })
  return { file, files, uploads }
}
