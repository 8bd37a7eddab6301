import type { InterceptorRule } from '@/core/links/rules'

/** The portal's addresses of quests. The first matching rule applies. */
export const questLinks: InterceptorRule[] = [
  { title: 'Квесты', example: '/study/quests', regex: /^\/study\/quests$/, path: '/quests' },
  {
    title: 'Квесты / Моё обучение',
    example: '/study/personal_study/quest',
    regex: /^\/study\/personal_study\/quest$/,
    path: '/quests',
  },
  {
    title: 'Квесты я - студент. Квест',
    example: '/study/quest/quest/176',
    regex: /^\/study\/(quest|quests)\/quest\/([0-9A-z]+)$/,
    path: '/quest/student/$2',
  },
  {
    title: 'Квесты я - студент. Этап',
    example: '/study/quest/stage/1400?questId=489',
    regex: /^\/study\/(quest|quests)\/stage\/([0-9A-z]+)$/,
    useOnlyIfSearchParamsContains: { questId: '*' },
    route: {
      name: 'quest-student-stage',
      requiredParams: { questId: 'query.questId', stageId: 'regex.$2' },
    },
  },
  {
    title: 'Квесты я - студент. Задание для Студента',
    example: '/study/quest/material/706?taskId=213',
    regex: /^\/study\/(quest|quests)\/material\/([0-9A-z]+)$/,
    useOnlyIfSearchParamsContains: { taskId: '*' },
    route: { name: 'full-task', requiredParams: { id: 'query.taskId' } },
  },
  {
    title: 'Квесты я - Наставник',
    example: '/study/quests/mentor',
    regex: /^\/study\/(quest|quests)\/mentor\/?$/,
    path: '/quests?category=mentor',
  },
  {
    title: 'Квесты я - Наставник. Квест',
    example: '/study/quests/mentor/quest/173',
    regex: /^\/study\/(quest|quests)\/mentor\/quest\/([0-9A-z]+)$/,
    path: '/quest/mentor/$2',
  },
  {
    title: 'Квесты я - Наставник. Квест. Задание',
    example: '/study/quests/mentor/task/706/19729?questId=173&studentId=19729&taskId=706',
    regex: /^\/study\/(quest|quests)\/mentor\/task\/([0-9A-z]+)\/([0-9A-z]+)$/,
    route: {
      name: 'quest-mentor-user-task',
      requiredParams: {
        questId: 'query.questId',
        studentId: 'query.studentId',
        taskId: 'query.taskId',
      },
    },
  },
]
