import { useLayoutEffect, useRef } from 'react';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { lazyComponent } from '../../platform/lazyModule.tsx';
import { palette } from '../palette/paletteState.ts';
import { typedWith } from '../typedAhead.ts';

export const newChatCode = lazyComponent(() => import('./ReadyLauncher.tsx'), 'new-chat');
const ReadyLauncher = newChatCode.component((module) => module.ReadyLauncher);

/** Collects what is typed, and keeps it from the rest of the page, until the returned function takes it. */
function holdTyping(): () => string {
  const holding = new AbortController();
  let typed = '';
  addEventListener(
    'keydown',
    (event) => {
      // The palette may have been opened over it, and keeps what is typed by itself.
      const isForLauncher = !palette.opened.get() && !isComposingKey(event);
      const next = isForLauncher ? typedWith(typed, event) : null;
      if (next === null) return;
      event.preventDefault();
      event.stopPropagation();
      typed = next;
    },
    { capture: true, signal: holding.signal },
  );
  return () => {
    holding.abort();
    return typed;
  };
}

/** The launcher. What the user types before its code is there lands in the field that then takes the focus. */
export function NewChat() {
  const takeTyped = useRef<(() => string) | null>(null);
  useLayoutEffect(() => {
    const take = holdTyping();
    takeTyped.current = take;
    return () => void take();
  }, []);
  return (
    <ReadyLauncher
      takeTyped={() => {
        const typed = takeTyped.current?.() ?? '';
        takeTyped.current = null;
        return typed;
      }}
    />
  );
}
