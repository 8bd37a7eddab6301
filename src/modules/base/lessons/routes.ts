import type { RouteRecordRaw } from 'vue-router'

export const lessonRoutes: RouteRecordRaw[] = [
  { path: '/lessons', name: 'lessons', redirect: '/lessons/category/0' },
  {
    path: '/lessons/category/:id([a-z0-9]+)',
    name: 'lessons-category',
    component: () => import('./pages/LessonsPage.vue'),
    meta: { tab: 'id' },
  },
  {
    path: '/lesson/:id([a-z0-9]+)',
    name: 'full-lesson',
    component: () => import('./pages/FullLessonPage.vue'),
  },
  {
    path: '/lessons/lessonPreview/:lessonId',
    name: 'lesson-preview',
    component: () => import('./pages/LessonPreviewPage.vue'),
  },
]
