import { useState } from 'react';

/** How often something was opened: as a key, it gives each opening a fresh start. */
export function useOpenCount(open: boolean): number {
  const [seen, setSeen] = useState({ open, count: 0 });
  if (seen.open === open) return seen.count;
  const next = { open, count: seen.count + (open ? 1 : 0) };
  setSeen(next);
  return next.count;
}
