import { defineStore } from 'pinia'
import { build } from '@/core/build'
import { isPortalDown } from '@/core/offline/offline-error'
import { whenNotTyping } from '@/core/phone/keyboard'
import { toArray, recordIn, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalReason } from '@/core/portal/api-error'
import { portalHttpClient, portalPath, toTuple } from '@/core/portal/http'
import { usePlatformStore } from '@/core/portal/platform'
import { provideStores } from '@/core/store/actions'
import { sameId, type Id } from '@/core/store/entities'
import { useAuthStore } from './auth'
import { users, type User, type UserStatus } from './user-record'

export interface GalleryAvatar {
  id: Id
  image: string
  preview: string
}

interface AvatarAnswer {
  result: boolean
  avatars?: GalleryAvatar[] | null
  currentAvatar?: Id | null
}

const fetchAvatars = () =>
  portalHttpClient.get<AvatarAnswer>('/api/v1/user/avatar', { result: 'unchecked' })

interface PasswordChange {
  changePasswordFromProfile?: boolean
  currentPassword?: string
  newPassword: string
  confirmPassword: string
}

interface PasswordAnswer {
  result?: boolean
  error?: PasswordErrors | null
}

/** Errors of the new password, the current one and the change itself. */
type PasswordErrors = Partial<
  Record<'password' | 'current_password' | 'user_change_password', string[] | null>
>

interface StatusAnswer {
  status?: Omit<UserStatus, 'isRequired'> | null
  isRequired?: boolean
  profileField?: boolean
}

/** Completes the address of a status's picture. */
function withEmojiAddress(status: UserStatus): UserStatus {
  return { ...status, emoji: status.emoji && usePlatformStore().baseUrl + status.emoji }
}

/** The signed-in user, with the password notice, their avatars and the statuses to choose from. */
export const useUsersStore = defineStore('users', {
  // Not the notice about the password: the portal tells at every start whether it still wants a new one.
  persist: [
    'me',
    'needChangePassword',
    'passwordChangeFrequencyDaysCount',
    'currentAvatarId',
    'copyAvatarId',
    'userAvatars',
    'copyUserAvatars',
    'statusesList',
  ],
  // Not emptied when the language changes: the user's name would disappear until the reload.
  scope: 'session',
  state: () => ({
    me: {} as Partial<User>,
    needChangePassword: false,
    passwordChangeFrequencyDaysCount: null as number | null,
    openModal: null as boolean | null,
    titleMassage: '',
    textMassage: '',
    currentAvatarId: null as Id | null,
    copyAvatarId: null as Id | null,
    userAvatars: [] as GalleryAvatar[],
    copyUserAvatars: [] as GalleryAvatar[],
    progress: null as number | null,
    statusesList: [] as UserStatus[],
  }),
  getters: {
    isTrustedAccount: (state) =>
      Boolean(state.me.email) && build.trustedAccounts.includes(state.me.email!),
    userPermissions: (state) => state.me.permissions ?? [],
    /** The portal asks for a new password. */
    checkPassworMassage: (state) => state.textMassage !== '',
  },
  actions: {
    setMe(user: Partial<User>) {
      users.put(user)
      // The table keeps a status and a photo that were chosen after this record had been requested.
      const { status, avatar } = users.get(user.id) ?? user
      this.me = { ...user, status, avatar }
    },
    setUser(user: Partial<User>) {
      users.put(user)
    },
    setNeedChangePassword(isNeeded: boolean) {
      this.needChangePassword = isNeeded
    },
    updateOpenModal(isOpen: boolean) {
      this.openModal = isOpen
    },
    forgetPasswordNotice() {
      this.openModal = false
      this.titleMassage = ''
      this.textMassage = ''
    },

    async getUserDataById(id: Id) {
      const statusRequest = toTuple(
        portalHttpClient.get<StatusAnswer>(portalPath`/api/v1/user/${id}/status`),
      )
      const { data: info } = await portalHttpClient.get<{ data: Partial<User> }>(
        portalPath`/api/v1/user/${id}/info`,
      )
      const person = withId(info.data, id)
      const show = (user: Partial<User>) =>
        sameId(user.id, useAuthStore().userId) ? this.setMe(user) : this.setUser(user)
      // The profile shows without a status, too. It waits for one, which would move the rest, for two seconds.
      const timer = setTimeout(show, 2000, person)
      const [status, failure] = await statusRequest
      clearTimeout(timer)
      const isStatusMissing = failure !== null && isPortalDown(failure)
      const known = isStatusMissing ? users.get(id) : undefined
      const current = recordIn(status?.status)
      show({
        ...person,
        status: current
          ? withEmojiAddress({ ...current, isRequired: status?.isRequired })
          : (known?.status ?? null),
        profileStatusField: status?.profileField ?? known?.profileStatusField,
      })
      // The caller repeats the request for the status.
      if (isStatusMissing) throw failure
    },

    async getUserStatusList() {
      const { data } = await portalHttpClient.get<{ statuses: UserStatus[] }>(
        '/api/v1/user/status/list',
      )
      this.statusesList = toArray(data.statuses).map(withEmojiAddress)
    },

    async setUserStatus({ userId, statusId }: { userId: Id; statusId?: Id }) {
      // Loaded on demand: few sessions need it.
      const { checkSaved } = await import('@/core/offline/if-unanswered')
      const find = async () => {
        const path = portalPath`/api/v1/user/${userId}/status`
        const { data } = await portalHttpClient.get<StatusAnswer>(path)
        return sameId(data.status?.id, statusId) ? data : undefined
      }
      const { data } = await portalHttpClient.post<StatusAnswer>(
        '/api/v1/user/status/update',
        toFormData({ userId, statusId }),
        { ifUnanswered: checkSaved(find) },
      )
      const isRequired = this.me.status?.isRequired ?? false
      const chosen = recordIn(data.status)
      const status = chosen ? withEmojiAddress({ ...chosen, isRequired }) : null
      users.put({ id: userId, status })
      this.me.status = status
    },

    /** Loads whether the portal demands a new password, and the texts for the notice. */
    async getPasswordVerification() {
      const { data } = await portalHttpClient
        .post<{
          showPasswordModal?: boolean
          passwordchangefrequencydayscount?: number | null
          title?: string
          text?: string
        }>('/api/v1/user/password_update_modal', undefined, { result: 'unchecked' })
        .catch((error: unknown) => {
          this.forgetPasswordNotice()
          throw error
        })
      await whenNotTyping()
      this.needChangePassword = data.showPasswordModal ?? false
      this.passwordChangeFrequencyDaysCount = data.passwordchangefrequencydayscount ?? null
      this.titleMassage = data.title ?? ''
      this.textMassage = data.text ?? ''
      this.openModal = this.textMassage !== ''
    },

    /** From the settings page. The portal may need the current password, too. */
    sendPasswordVerification(change: PasswordChange) {
      const withCurrent =
        change.changePasswordFromProfile && usePlatformStore().isPasswordVerificationRequired
      return this.changePassword('/api/v1/user/password_verification', {
        current_password: withCurrent ? change.currentPassword : undefined,
        password: passwordTwice(change),
      })
    },
    /** The change that the portal demands. */
    sendPasswordUpdate(change: PasswordChange) {
      return this.changePassword('/api/v1/user/password_update', {
        password: passwordTwice(change),
      })
    },
    async changePassword(address: string, form: object) {
      const [data, error] = await toTuple(
        portalHttpClient.post<PasswordAnswer>(address, toFormData(form), { result: 'unchecked' }),
      )
      if (data?.result) this.needChangePassword = false
      const message = portalReason(error?.response)
      if (!data && !message) return undefined
      const refusal = data?.error ?? { user_change_password: message ? [message] : [] }
      return {
        result: data?.result,
        ofPassword: toArray(refusal.password),
        ofCurrent: toArray(refusal.current_password),
        ofChange: toArray(refusal.user_change_password),
      }
    },

    async getAvatar(): Promise<boolean> {
      return this.takeAvatars(fetchAvatars())
    },
    async avatarSelect(avatarId: Id) {
      return this.changeAvatar('select', avatarId, (now) => sameId(now.currentAvatar, avatarId))
    },
    async avatarDelete(avatarId: Id) {
      return this.changeAvatar(
        'delete',
        avatarId,
        ({ avatars }) => !toArray(avatars).some(({ id }) => sameId(id, avatarId)),
      )
    },
    async changeAvatar(
      change: 'select' | 'delete',
      avatarId: Id,
      isDone: (now: AvatarAnswer) => boolean,
    ): Promise<boolean> {
      const { checkSaved } = await import('@/core/offline/if-unanswered')
      const find = async () => {
        const { data } = await fetchAvatars()
        return data.result && isDone(data) ? data : undefined
      }
      return this.takeAvatars(
        portalHttpClient.post(`/api/v1/user/avatar/${change}`, toFormData({ avatarId }), {
          ifUnanswered: checkSaved(find, { record: 'result' }),
        }),
      )
    },
    async avatarUpload({ file, progress }: { file: File; progress: number }): Promise<boolean> {
      this.progress = progress
      const { checkSavedInList } = await import('@/core/offline/check-saved-in-list')
      return this.takeAvatars(
        portalHttpClient.post('/api/v1/user/avatar/upload', toFormData({ file }), {
          // A large photo may take longer than any limit.
          timeout: 0,
          onUploadProgress: ({ loaded, total }) => {
            if (total) this.progress = Math.round((100 * loaded) / total)
          },
          ifUnanswered: checkSavedInList({
            list: async () => ({ items: (await fetchAvatars()).data.avatars }),
            isSame: () => true,
            answer: async () => (await fetchAvatars()).data,
            record: 'result',
          }),
        }),
      )
    },
    async takeAvatars(request: Promise<{ data: AvatarAnswer }>): Promise<boolean> {
      const { result, currentAvatar, ...sent } = (await request).data
      if (result) {
        const avatars = toArray(sent.avatars)
        // The portal may send one of the two ids as text: use the gallery's.
        const used = avatars.find(({ id }) => sameId(id, currentAvatar))?.id ?? null
        this.$patch({
          userAvatars: avatars,
          copyUserAvatars: avatars.slice(),
          currentAvatarId: used,
          copyAvatarId: used,
        })
        this.setCurrentUser()
      }
      return result
    },

    /** Gives the user the current avatar. */
    setCurrentUser() {
      const used = this.userAvatars.find(({ id }) => id === this.currentAvatarId)
      this.me.avatar = used?.preview ?? null
      if (this.me.id !== undefined) users.put({ id: this.me.id, avatar: this.me.avatar })
    },
    /** Removes an avatar before the portal has deleted it. `undoDeletion` restores it from the copies. */
    primaryRemoteImage(id: Id) {
      this.userAvatars = this.userAvatars.filter((avatar) => avatar.id !== id)
      if (this.currentAvatarId === id) this.currentAvatarId = null
    },
    undoDeletion() {
      this.userAvatars = this.copyUserAvatars.slice()
      this.currentAvatarId = this.copyAvatarId
    },
  },
})

provideStores({ users: async () => useUsersStore })

function passwordTwice({ newPassword, confirmPassword }: PasswordChange) {
  return { password: newPassword, password_confirm: confirmPassword }
}

/** Whether the signed-in user has a permission of the portal. */
export function isUserHasPermission(permission: string): boolean {
  return useUsersStore().userPermissions.includes(permission)
}
