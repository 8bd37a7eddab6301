import { computed, effectScope, shallowReactive, shallowRef, watch } from 'vue'
import { draftNow, keepDraft } from '@/core/drafts/drafts'
import { draftsWithFiles, forgetFilesOf } from '@/core/drafts/files'
import { serialQueue } from '@/core/serial-queue'
import { sendQuery } from '@/core/offline/send-query'
import { showError } from '@/core/portal/show-error'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { useUploads } from '@/patterns/files/use-uploads'
import type { FileItem } from '@/ui/files/file'
import type { ChecklistAnswerEntry } from './checklist'
import { answersDraft, openForms } from './kept-answers'
import { useChecklistsStore, type ExamAddress } from './store'

const all = shallowReactive(new Map<string, ReturnType<typeof begin>>())

const draftOf = (exam: ExamAddress, questionId: Id | '') => `${answersDraft(exam)}/${questionId}`
const filesOf = (exam: ExamAddress) =>
  [...all].flatMap(([draft, { uploads }]) => (draft.startsWith(draftOf(exam, '')) ? uploads : []))

/**
 * The file that answers a question. Its way to the portal goes on whichever block or page is looked at:
 * whoever has taken photos in a basement comes up with many.
 */
export function answerFile(exam: ExamAddress, questionId: Id): ReturnType<typeof begin> {
  const draft = draftOf(exam, questionId)
  const existing = all.get(draft)
  if (existing) return existing
  const file = effectScope(true).run(() => begin(exam, questionId, draft))!
  all.set(draft, file)
  return file
}

/** What was taken before a restart goes on its way, whichever page is looked at. */
export function resumeDrafts(drafts: string[]): void {
  for (const draft of drafts) {
    const [, userId = '', examId = '', questionId = ''] = draft.split('/')
    answerFile({ userId, examId }, questionId)
  }
}
export const resumeFiles = async (exam: ExamAddress) =>
  resumeDrafts(await draftsWithFiles(draftOf(exam, '')))

/** Those that the portal lacks. */
export const openFiles = (exam: ExamAddress) => filesOf(exam).flatMap(({ running }) => running)

/** Whether the portal doesn't take the file that answers it. */
export const isFileRefused = (exam: ExamAddress, questionId: Id) =>
  all.get(draftOf(exam, questionId))?.uploads.running.some(({ refusal }) => refusal)

export function retryFiles(exam: ExamAddress): void {
  for (const { running, retry } of filesOf(exam)) {
    for (const { id, hasFailed } of running) if (hasFailed) void retry(id)
  }
}

/** The checklist is cleared or published. */
export function discardFiles(exam: ExamAddress): void {
  for (const uploads of filesOf(exam)) uploads.discard()
  void forgetFilesOf(draftOf(exam, ''))
}

/** Whoever is told of a checklist on another page knows it by its employee. */
export async function nameOf(exam: ExamAddress): Promise<string> {
  const store = useChecklistsStore()
  if (!store.exams[exam.examId]) await store.getChecklistView(exam).catch(() => {})
  const employee = store.exams[exam.examId]?.user.name
  return [t('checklists.module.title'), employee].filter(Boolean).join(', ')
}

/** The form sends it, or the offline queue once the form is closed. */
function answer(exam: ExamAddress, questionId: Id, entry: ChecklistAnswerEntry): void {
  const name = answersDraft(exam)
  const form = openForms.get(name)
  if (form) return form.change(questionId, entry)
  const answers = (draftNow(name) ?? {}) as Record<string, ChecklistAnswerEntry>
  keepDraft(name, { ...answers, [questionId]: { ...answers[questionId], ...entry } })
  const { submitKeptAnswers } = useChecklistsStore()
  const now = () => submitKeptAnswers(exam)
  void sendQuery('set', submitKeptAnswers, exam, { now }).catch(async (error) =>
    showError(error, undefined, await nameOf(exam)),
  )
}

/** Pictures of a phone are large: one at a time. */
const afterOthers = serialQueue()

function begin(exam: ExamAddress, questionId: Id, draft: string) {
  const store = useChecklistsStore()
  const stored = () => store.questionOf(exam, questionId)?.files?.[0] ?? null
  /** Until the portal has told more of a new file, it is shown by what the phone knows. */
  const lastShown = shallowRef<FileItem | null>(null)
  const file = computed(() => {
    const value = openForms.get(answersDraft(exam))?.answers[questionId]?.value
    return value === undefined || sameId(stored()?.id, String(value)) ? stored() : lastShown.value
  })
  // Its record goes with the portal's answer while the checker can't tell.
  watch(file, (shown) => shown && (lastShown.value = shown), { immediate: true, flush: 'sync' })

  const files = computed({
    get: () => (file.value ? [file.value] : []),
    set([chosen = null]) {
      lastShown.value = chosen
      answer(exam, questionId, { value: chosen?.id ?? null })
    },
  })
  const uploads = useUploads({
    files,
    draft,
    types: ['.jpg', '.jpeg', '.png', '.pdf', '.doc', '.docx', '.xls', '.xlsx'],
    size: 0,
    about: () => nameOf(exam),
    async upload(file, options): Promise<FileItem> {
      const id = await afterOthers(() => store.uploadChecklistFile({ file, ...options }))
      return { id, name: file.name, size: file.size, link: '' }
    },
  })
  return { file, files, uploads }
}
