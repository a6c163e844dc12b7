/**
 * Whether less motion is asked for. Charts find it out themselves only once they have begun to move, and then lines and
 * rings stay halfway.
 */
export function hasReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}
