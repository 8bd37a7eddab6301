import { computed, reactive, ref } from 'vue'
import { useRouter } from 'vue-router'
import { useNavigationState } from '@/core/router/navigation-state'
import { useIsMounted } from '@/core/router/is-mounted'
import { openInAppBrowser } from '@/core/phone/browser'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { login, type SignInAnswer } from '@/core/session/sign-in'
import { t } from '@/core/texts'
import { checkConnection } from './parts/connection'
import { isFilled } from './parts/length'
import { reasonOf } from './parts/refusal'

declare module '@/core/router/navigation-state' {
  interface NavigationState {
    /** Why the portal sent somebody back to the sign-in page. */
    signInErrors?: string[]
  }
}

/** The ways through the sign-in page: by password, or by the portal's own page. */
export function useSignIn() {
  const platform = usePlatformStore()
  const auth = useAuthStore()
  const state = useNavigationState()
  const router = useRouter()

  const form = reactive({ email: '', password: '', consent: false })
  const isLoading = ref(false)
  /** What the last try came to; before the first one, why the portal sent somebody back. */
  const errors = ref<readonly string[]>(state.value.signInErrors ?? [])
  const attemptsLeft = ref(0)
  const lockedFor = ref(secondsLocked())
  /** The password form is back on a portal where everybody else signs in elsewhere. */
  const isAdminLogin = ref(false)

  const isOauthRequired = computed(
    () => !isAdminLogin.value && Boolean(platform.oauthProvider?.required),
  )
  const isFormValid = computed(
    () =>
      form.consent && (isOauthRequired.value || (isFilled(form.email) && isFilled(form.password))),
  )

  /** Whoever closes the app for a moment still has to wait, but no day longer once the clock is put right. */
  function secondsLocked(): number {
    if (Date.now() < auth.lockedAt) return 0
    return Math.max(0, Math.ceil((auth.lockedUntil - Date.now()) / 1000))
  }

  async function signIn() {
    if (isLoading.value || lockedFor.value || !isFormValid.value) return
    if (!(await checkConnection('Login'))) return
    if (isOauthRequired.value) signInElsewhere()
    else await sendPassword()
  }

  const isMounted = useIsMounted()

  async function sendPassword() {
    isLoading.value = true
    errors.value = []
    try {
      const { email, password } = form
      const isPhone = platform.loginField.loginField === 'mobile'
      const answer = await login({
        email: isPhone ? email.replaceAll(/[^+\d]/g, '') : email,
        password,
      })
      // Who has turned to the support meanwhile stays there, unless the session has begun.
      if (auth.isSignedIn || isMounted()) await leadOn(answer)
    } catch (error) {
      errors.value = [reasonOf(error)]
    } finally {
      isLoading.value = false
    }
  }

  /** On a slow network the next page takes its time, too. */
  async function leadOn({ uuid, attempts = 0 }: SignInAnswer) {
    if (auth.isSignedIn) await router.replace({ name: 'dashboard' })
    else if (uuid) await router.replace({ name: 'verification' })
    else {
      attemptsLeft.value = attempts
      lockedFor.value = secondsLocked()
      errors.value = lockedFor.value ? [] : [t('auth.views.Login.refused')]
    }
  }

  function signInElsewhere() {
    const url = platform.oauthUrl
    if (!url) return
    auth.signOnBegan = Date.now()
    openInAppBrowser(url, { popover: true })
  }

  return reactive({
    form,
    errors,
    isLoading,
    attemptsLeft,
    lockedFor,
    isAdminLogin,
    isOauthRequired,
    isFormValid,
    signIn,
    signInElsewhere,
  })
}
