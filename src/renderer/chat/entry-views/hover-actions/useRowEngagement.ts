import { createContext, type DOMAttributes, useState } from 'react';
import { isInteractiveMessageTarget } from './interactiveTarget.ts';

/** Whether pointer or keyboard is on the row. Its actions and cards exist only then. */
export const RowEngagedContext = createContext(false);

export function useRowEngagement(): [isEngaged: boolean, handlers: DOMAttributes<HTMLElement>] {
  const [isHovered, setIsHovered] = useState(false);
  const [isFocused, setIsFocused] = useState(false);
  return [
    isHovered || isFocused,
    {
      // Rows that scroll by under a resting pointer stay as they are, and so do those in which text is being selected.
      // Moves in a dialog that the row has opened bubble here too, and no leave follows when it closes.
      onPointerMove({ pointerType, buttons, currentTarget, target }) {
        const isOnRow = target instanceof Node && currentTarget.contains(target);
        if (isOnRow && pointerType !== 'touch' && buttons === 0) setIsHovered(true);
      },
      // React misses the leave when what was clicked is removed under the pointer, as an answered card's buttons are.
      onClick({ currentTarget, target }) {
        const onLeave = () => target instanceof Node && !target.isConnected && setIsHovered(false);
        currentTarget.addEventListener('pointerleave', onLeave, { once: true });
      },
      onPointerLeave: () => setIsHovered(false),
      // A finger can't hover, so its tap stands for the focus.
      onPointerUp: ({ pointerType, target }) =>
        pointerType === 'touch' && !isInteractiveMessageTarget(target) && setIsFocused(true),
      onFocus: ({ target }) => target.matches(':focus-visible') && setIsFocused(true),
      onBlur: ({ currentTarget, relatedTarget }) =>
        currentTarget.contains(relatedTarget) || setIsFocused(false),
    },
  ];
}
