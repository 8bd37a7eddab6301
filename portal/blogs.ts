import { portalModule } from './http'
import type { Person } from './people'

/** Blogs; the portal calls them "discuss". */
export interface BlogsWorld {}

export function exampleBlogs(_people: Person[]): BlogsWorld {
  return {}
}

export const blogs = portalModule()
