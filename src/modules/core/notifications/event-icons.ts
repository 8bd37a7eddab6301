interface EventIcon {
  iconName: string
  colorBackground: string
}

const color = (name: string) => `var(--qv-color-${name}-500)`

/** Icons of events. Others have a green sheet. */
const groups: [icon: string, color: string, events: string][] = [
  ['file', 'danger', 'pulse_deleted'],
  ['cake-variant', 'purple', 'birthday birthday.someone congratulation'],
  ['gamepad-variant', 'primary', 'brainbattle.finish brainbattle.remind brainbattle.start'],
  [
    'comment-text',
    'success',
    'comment_created comment_reply quest_event_application_accepted quest_event_application_request_sent',
  ],
  ['comment-text', 'danger', 'comment_deleted'],
  ['comment-text', 'primary', 'blogs.publish'],
  [
    'calendar-text',
    'primary',
    'event.cancel event.feedback_notification event.feedback_preliminary_notification event.publish event_accept event_decline event_remind',
  ],
  ['calendar-text', 'danger', 'quest_event_application_declined'],
  ['study', 'primary', 'lesson.publish quest.assign quest.material_added test.publish'],
  ['study', 'success', 'plan.assign quest.complete quest.stage.complete'],
  [
    'alarm-check',
    'danger',
    'plan.remind quest.belate quest.expired quest.material.belate quest.material.expired quest.stage.belate quest.stage.expired',
  ],
  ['book-open-variant', 'primary', 'new_library'],
  ['thumb-up', 'success', 'new_like'],
  ['newspaper', 'primary', 'news.publish'],
  ['crown', 'orange', 'not_king_winner_anymore'],
  ['star', 'orange', 'star_history'],
  ['settings', 'danger', 'sync.failed'],
  ['pen', 'success', 'task_checking task_status_changed'],
]

const icons = new Map(
  groups.flatMap(([iconName, name, events]) =>
    events.split(' ').map((event) => [event, { iconName, colorBackground: color(name) }] as const),
  ),
)
const sheet: EventIcon = { iconName: 'file', colorBackground: color('success') }

export function notificationEventIcon(event: string): EventIcon {
  return icons.get(event) ?? sheet
}
