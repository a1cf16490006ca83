const query = () => window.matchMedia('(prefers-reduced-motion: reduce)');

export const prefersReducedMotion = (): boolean => typeof window !== 'undefined' && query().matches;

export function subscribeToReducedMotion(fn: () => void): () => void {
  const preference = query();
  preference.addEventListener('change', fn);
  return () => preference.removeEventListener('change', fn);
}
