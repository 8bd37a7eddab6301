import type { RouteRecordRaw } from 'vue-router'

const meta = { module: 'lessons' }

export const lessonRoutes: RouteRecordRaw[] = [
  { path: '/lessons', name: 'lessons', redirect: '/lessons/category/0' },
  {
    path: '/lessons/category/:id([a-z0-9]+)',
    name: 'lessons-category',
    meta,
    component: () => import('./pages/LessonsPage.vue'),
  },
  {
    path: '/lesson/:id([a-z0-9]+)',
    name: 'full-lesson',
    meta,
    component: () => import('./pages/FullLessonPage.vue'),
  },
  {
    path: '/lessons/lessonPreview/:lessonId',
    name: 'lesson-preview',
    meta,
    component: () => import('./pages/LessonPreviewPage.vue'),
  },
]
