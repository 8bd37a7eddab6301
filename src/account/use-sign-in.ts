import { computed, reactive, ref } from 'vue'
import { openAddress } from '@/core/router/current'
import { useExtras } from '@/core/router/extras'
import { openInAppBrowser } from '@/core/phone/browser'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { login, type SignInAnswer } from '@/core/session/sign-in'
import { checkConnection } from './parts/connection'
import { isFilled } from './parts/length'

declare module '@/core/router/extras' {
  interface NavigationExtras {
    /** Why the portal sent somebody back to the sign-in page. */
    signInErrors?: string[]
  }
}

/** The ways through the sign-in page: by password, or by the portal's own page. */
export function useSignIn() {
  const platform = usePlatformStore()
  const auth = useAuthStore()
  const extras = useExtras()

  const form = reactive({ email: '', password: '', consent: false })
  const isLoading = ref(false)
  const isRefused = ref(false)
  const attemptsLeft = ref(0)
  const lockedFor = ref(secondsLocked())
  /** The password form is back on a portal where everybody else signs in elsewhere. */
  const isAdminLogin = ref(false)

  const isPhoneField = computed(() => platform.loginField.loginField === 'mobile')
  const isOauthRequired = computed(
    () => !isAdminLogin.value && Boolean(platform.oauthProvider?.required),
  )
  const isFormValid = computed(
    () =>
      form.consent && (isOauthRequired.value || (isFilled(form.email) && isFilled(form.password))),
  )
  /** Told until the next try. */
  const errors = computed(() => (isRefused.value ? [] : (extras.value.signInErrors ?? [])))

  /** Whoever closes the app for a moment still has to wait. */
  function secondsLocked(): number {
    return Math.max(0, Math.ceil((auth.lockedUntil - Date.now()) / 1000))
  }

  async function signIn() {
    if (isLoading.value || lockedFor.value || !isFormValid.value) return
    if (!(await checkConnection('Login'))) return
    if (isOauthRequired.value) signInElsewhere()
    else await sendPassword()
  }

  async function sendPassword() {
    isLoading.value = true
    isRefused.value = false
    try {
      const { email, password } = form
      const { data } = await login({
        email: isPhoneField.value ? email.replaceAll(/[^+\d]/g, '') : email,
        password,
      })
      leadOn(data)
    } catch {
      // The portal client has told what went wrong.
    } finally {
      isLoading.value = false
    }
  }

  function leadOn({ uuid, attempts = 0 }: SignInAnswer) {
    if (auth.isSignedIn) openAddress({ name: 'dashboard' }, { replace: true })
    else if (uuid) openAddress({ name: 'verification' }, { replace: true })
    else {
      isRefused.value = true
      attemptsLeft.value = attempts
      lockedFor.value = secondsLocked()
    }
  }

  function signInElsewhere() {
    const url = platform.oauthUrl
    if (url) openInAppBrowser(url, { popover: true })
  }

  return reactive({
    form,
    errors,
    isLoading,
    isRefused,
    attemptsLeft,
    lockedFor,
    isAdminLogin,
    isPhoneField,
    isOauthRequired,
    isFormValid,
    signIn,
    signInElsewhere,
  })
}
