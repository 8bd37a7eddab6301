import { computed, reactive, ref, watch } from 'vue'
import { t } from '@/core/texts'

const longest = 32

/** The state of the two fields for a new password, and its errors. */
export function useNewPassword() {
  const password = ref('')
  const repeat = ref('')
  /** The portal's rules, checked by `QvPasswordMandatoryConditions`. */
  const areRulesMet = ref(false)
  /** The portal's errors for the last password. */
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

  /** Shows the portal's errors and clears the repeated password. */
  function refuse(texts: readonly string[]) {
    refusals.value = texts
    repeat.value = ''
  }

  return reactive({ password, repeat, areRulesMet, errors, repeatErrors, isValid, refuse })
}

export type NewPassword = ReturnType<typeof useNewPassword>
