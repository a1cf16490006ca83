import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type ChatInsets, createChatInsetsMeter } from './chatInsets.ts';

/** The header is the chat's first child. Both are measured from the chat's edges. */
function measure(chat: HTMLElement, _toolbar: HTMLElement, dock: HTMLElement | null): ChatInsets {
  const header = chat.firstElementChild?.getBoundingClientRect();
  return { toolbarPx: header?.height ?? 0, dockPx: dock?.offsetHeight ?? 0 };
}

export function useChatInsets() {
  const [meter] = useState(() => createChatInsetsMeter(measure));
  const chatRef = useRef<HTMLElement>(null);
  const dockRef = useRef<HTMLElement>(null);
  useLayoutEffect(() =>
    meter.acceptInputs({ chat: chatRef.current, toolbar: chatRef.current, dock: dockRef.current }),
  );
  useEffect(() => meter.arm(), [meter]);
  return { meter, chatRef, dockRef };
}
