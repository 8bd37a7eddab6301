import { computed, reactive, ref, watch } from 'vue'
import { t } from '@/core/texts'

const longest = 32

/** A new password, typed twice, and what stands in its way. */
export function useNewPassword() {
  const password = ref('')
  const repeat = ref('')
  /** What the portal wants, as the list of its rules tells. */
  const areRulesMet = ref(false)
  /** What the portal had against the last one. */
  const refusals = ref<readonly string[]>([])
  watch(password, () => {
    refusals.value = []
  })

  const errors = computed(() => {
    const text = password.value
    if (text !== text.trim())
      return [t('profile.views.ChangePassword.password_errors_without_spaces')]
    if (text.length > longest) return [t('profile.views.ChangePassword.password_errors_max_length')]
    return refusals.value
  })
  const repeatErrors = computed(() =>
    repeat.value !== '' && repeat.value !== password.value && errors.value.length === 0
      ? [t('profile.views.ChangePassword.password_errors_password_match')]
      : [],
  )
  const isValid = computed(
    () =>
      password.value !== '' &&
      password.value === repeat.value &&
      errors.value.length === 0 &&
      areRulesMet.value,
  )

  /** Another one is to be typed. */
  function refuse(texts: readonly string[]) {
    refusals.value = texts
    repeat.value = ''
  }

  return reactive({ password, repeat, areRulesMet, errors, repeatErrors, isValid, refuse })
}

export type NewPassword = ReturnType<typeof useNewPassword>
