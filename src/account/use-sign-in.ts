import { computed, reactive, ref } from 'vue'
import { useRouter } from 'vue-router'
import { useKeptValue } from '@/core/router/kept-value'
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
    /** Errors of the code page, which leads back here. */
    signInErrors?: string[]
  }
}

/** Signing in by password or by OAuth. */
export function useSignIn() {
  const platform = usePlatformStore()
  const auth = useAuthStore()
  const state = useNavigationState()
  const router = useRouter()

  const form = reactive({
    email: useKeptValue('login', ''),
    password: '',
    // Each portal has rules of its own.
    consent: useKeptValue(`consent ${platform.name}`, false),
  })
  const isLoading = ref(false)
  const errors = ref<readonly string[]>(state.value.signInErrors ?? [])
  const attemptsLeft = ref(0)
  const lockedFor = ref(secondsLocked())
  /** Shows the password form to an administrator, though the portal requires OAuth. */
  const isAdminLogin = ref(false)

  const isOauthRequired = computed(
    () => !isAdminLogin.value && Boolean(platform.oauthProvider?.required),
  )
  const isFormValid = computed(
    () =>
      form.consent && (isOauthRequired.value || (isFilled(form.email) && isFilled(form.password))),
  )

  /** Seconds until the next attempt, also after a restart. 0 if the phone's clock has been set back. */
  function secondsLocked(): number {
    if (Date.now() < auth.lockedAt) return 0
    return Math.max(0, Math.ceil((auth.lockedUntil - Date.now()) / 1000))
  }

  async function signIn() {
    if (isLoading.value || lockedFor.value || !isFormValid.value) return
    if (!(await checkConnection('Login'))) return
    if (isOauthRequired.value) signInByOauth()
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
      // The user may have opened the support page meanwhile.
      if (auth.isSignedIn || isMounted()) await handleAnswer(answer)
    } catch (error) {
      errors.value = [reasonOf(error)]
    } finally {
      isLoading.value = false
    }
  }

  /** Waits for the next page, so that `isLoading` stays true until it has opened. */
  async function handleAnswer({ uuid, attempts = 0 }: SignInAnswer) {
    if (auth.isSignedIn) await router.replace({ name: 'dashboard' })
    else if (uuid) await router.replace({ name: 'verification' })
    else {
      attemptsLeft.value = attempts
      lockedFor.value = secondsLocked()
      errors.value = lockedFor.value ? [] : [t('auth.views.Login.refused')]
    }
  }

  function signInByOauth() {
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
    signInByOauth,
  })
}
