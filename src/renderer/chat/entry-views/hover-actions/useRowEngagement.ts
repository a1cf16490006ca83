import { createContext, type DOMAttributes, useEffect, useRef, useState } from 'react';
import { isInteractiveMessageTarget } from './interactiveTarget.ts';

/** Whether pointer or keyboard is on the row. Its actions and cards exist only then. */
export const RowEngagedContext = createContext(false);

const MOVES_FOCUS = /^(Tab|Arrow|Home$|End$|Page)/;

const isWithin = (row: Element, target: EventTarget) => target instanceof Node && row.contains(target);

/** Events in a dialog or card that the row has opened bubble here too, without being on the row. */
export function useRowEngagement(): [isEngaged: boolean, handlers: DOMAttributes<HTMLElement>] {
  const [isHovered, setIsHovered] = useState(false);
  const [isFocused, setIsFocused] = useState(false);
  const lastMove = useRef<Event>(null);
  const pressed = useRef<EventTarget>(null);
  // No leave event comes when the pointer's target is removed, such as a closed dialog or an answered card's buttons.
  useEffect(() => {
    if (!isHovered) return;
    const onMove = (event: Event) => event !== lastMove.current && setIsHovered(false);
    document.addEventListener('pointermove', onMove);
    return () => document.removeEventListener('pointermove', onMove);
  }, [isHovered]);
  return [
    isHovered || isFocused,
    {
      // Rows that scroll by under a resting pointer stay as they are, and so do those in which text is being selected.
      onPointerMove({ pointerType, buttons, currentTarget, target, nativeEvent }) {
        lastMove.current = nativeEvent;
        if (isWithin(currentTarget, target) && pointerType !== 'touch' && buttons === 0) setIsHovered(true);
      },
      onPointerLeave: () => setIsHovered(false),
      // A finger can't hover, so its tap stands for the focus.
      onPointerUp: ({ pointerType, target }) =>
        pointerType === 'touch' && !isInteractiveMessageTarget(target) && setIsFocused(true),
      // A pressed button gets the focus back from the dialog that it opened, which is no sign of keyboard use.
      onFocus({ currentTarget, target }) {
        if (!isWithin(currentTarget, target)) return;
        if (!target.matches(':focus-visible')) pressed.current = target;
        else if (target !== pressed.current) setIsFocused(true);
      },
      onKeyUp: ({ key, currentTarget, target }) =>
        MOVES_FOCUS.test(key) && isWithin(currentTarget, target) && setIsFocused(true),
      // Switching to another program leaves the focus on its element, which mustn't disappear.
      onBlur: ({ currentTarget, relatedTarget }) =>
        currentTarget.contains(relatedTarget ?? document.activeElement) || setIsFocused(false),
    },
  ];
}
