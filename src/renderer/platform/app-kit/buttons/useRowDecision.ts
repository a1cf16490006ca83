import type { MouseEvent } from 'react';
import { usePressGuard } from '../../../../foundation/page/pressGuard.ts';

/**
 * Props of a button in a row of a list that changes by itself, or by what others do. Once one is decided on or has gone,
 * the next comes up under the pointer, where a press would decide on it unread.
 *
 * @param about What is decided on.
 */
export function useRowDecision(about: unknown, onDecide: (press: MouseEvent<HTMLButtonElement>) => void) {
  const { ref, accepts } = usePressGuard({ about, isListed: true });
  return { ref, onClick: (press: MouseEvent<HTMLButtonElement>) => accepts(press) && onDecide(press) };
}
