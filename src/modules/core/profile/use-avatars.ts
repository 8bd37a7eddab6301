import { computed, watch } from 'vue'
import { Failure } from '@/core/failure'
import { showError } from '@/core/portal/show-error'
import { isQueued } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { useAuthStore } from '@/core/session/auth'
import { users } from '@/core/session/user-record'
import { useUsersStore, type GalleryAvatar } from '@/core/session/users'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showToast, showUndoToast } from '@/core/windows/toast'
import { useUploads } from '@/patterns/files/use-uploads'
import { openImageViewer } from '@/ui/media/image-viewer'
import { showConfirm } from '@/ui/windows/show-confirm'
import { showActionSheet } from '@/ui/windows/show-action-sheet'

const text = 'profile.modal'

const showChanged = () =>
  void showToast({ message: t(`${text}.SnackBar.info_upload`), duration: 1500, id: 'avatar' })

/** Puts the current avatar first. */
function currentFirst(avatars: readonly GalleryAvatar[], current: Id | null) {
  return [
    ...avatars.filter(({ id }) => id === current),
    ...avatars.filter(({ id }) => id !== current),
  ]
}

/** Hides the photo at once, and deletes it after the time to undo. */
async function deleteAvatar(id: Id): Promise<void> {
  const store = useUsersStore()
  const hide = () => {
    if (!store.userAvatars.some((avatar) => avatar.id === id)) return
    store.primaryRemoteImage(id)
    store.setCurrentUser()
  }
  hide()
  // Other answers still contain it until then.
  const stop = watch(() => store.userAvatars, hide, { flush: 'sync' })
  const restore = () => {
    stop()
    store.undoDeletion()
    store.setCurrentUser()
  }
  const end = await showUndoToast({
    message: t(`${text}.SnackBar.info_deleted`),
    undoText: t(`${text}.SnackBar.cancel`),
    duration: 5000,
  })
  if (end === 'undone') return restore()
  try {
    if (!(await sendQuery('post', store.avatarDelete, id, { isDurable: true }))) restore()
  } catch (error) {
    if (isQueued(error)) return
    restore()
    showError(error)
  } finally {
    stop()
  }
}

const askToDelete = () =>
  showConfirm({
    title: t(`${text}.AlertDelete.delete_imdage_title`),
    content: t(`${text}.AlertDelete.delete_imdage_massage`),
    ok: { title: t(`${text}.AlertDelete.delete_imdage_accept`), theme: 'danger-dim' },
    cancel: { title: t(`${text}.AlertDelete.delete_imdage_cancel`) },
  })

/** Adds, selects and deletes the user's avatars. */
export function useAvatars() {
  const store = useUsersStore()

  const uploads = useUploads({
    types: ['image/jpeg', 'image/png', 'image/gif', 'image/webp', 'image/heic', 'image/heif'],
    async upload(file) {
      if (await sendQuery('post', store.avatarUpload, { file, progress: 0 })) showChanged()
      return { id: file.name }
    },
  })

  /** Through the table, as an answer requested before may contain the old avatar. */
  async function select(id: Id) {
    const avatar = store.userAvatars.find((one) => one.id === id)?.preview
    const isSet = await users.change(useAuthStore().userId, { avatar }, async () => {
      const isSaved = await sendQuery('post', store.avatarSelect, id)
      if (!isSaved) throw new Failure('The portal keeps the former photo')
    })
    if (isSet) showChanged()
  }

  function openGallery() {
    const avatars = currentFirst(store.userAvatars, store.currentAvatarId)
    openImageViewer(
      null,
      avatars.map(({ image }) => image),
      {
        loop: false,
        menu: {
          title: t(`${text}.optionsPopover.title`),
          open: (index, closeViewer) => openOptions(avatars[index]!.id, closeViewer),
        },
      },
    )
  }

  function openOptions(id: Id, closeViewer: () => void) {
    const isCurrent = id === store.currentAvatarId
    showActionSheet({
      actions: [
        {
          title: t(`${text}.optionsPopover.${isCurrent ? 'default_photo' : 'select_img'}`),
          icon: 'check',
          disabled: isCurrent,
          onClick(close) {
            close()
            closeViewer()
            void select(id)
          },
        },
        {
          title: t(`${text}.optionsPopover.delete_img`),
          icon: 'trash',
          theme: 'danger-dim',
          async onClick(close) {
            close()
            if (!(await askToDelete())) return
            closeViewer()
            void deleteAvatar(id)
          },
        },
      ],
    })
  }

  function openChanges() {
    const { currentAvatarId } = store
    showActionSheet({
      actions: [
        {
          title: t(`${text}.ChangeModal.upload_photo`),
          icon: 'download',
          onClick(close) {
            // A failed upload would be repeated and replace the new photo.
            uploads.discard()
            // Not after closing: the chooser only opens in a tap's handler.
            void uploads.pick()
            close()
          },
        },
        {
          title: t(`${text}.ChangeModal.open_photo`),
          icon: 'image',
          disabled: store.userAvatars.length === 0,
          onClick(close) {
            close()
            openGallery()
          },
        },
        {
          title: t(`${text}.ChangeModal.delete_photo`),
          icon: 'trash',
          theme: 'danger-dim',
          disabled: currentAvatarId === null,
          async onClick(close) {
            close()
            if (currentAvatarId !== null && (await askToDelete()))
              void deleteAvatar(currentAvatarId)
          },
        },
      ],
    })
  }

  return {
    isUploading: computed(() => uploads.isUploading),
    open: (tapped: 'avatar' | 'option') =>
      tapped === 'avatar' && store.userAvatars.length > 0 ? openGallery() : openChanges(),
  }
}
