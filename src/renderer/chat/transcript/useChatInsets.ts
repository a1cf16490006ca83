import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type ChatInsets, createChatInsetsMeter } from './chatInsets.ts';

/** How far header and dock lie over the transcript. Its own box already ends where they begin. */
function measure(chat: HTMLElement, _toolbar: HTMLElement, dock: HTMLElement | null): ChatInsets {
  const stage = chat.querySelector('.tamb-chat__stage')?.getBoundingClientRect();
  const header = chat.firstElementChild?.getBoundingClientRect();
  if (!stage || !header) return { toolbarPx: 0, dockPx: 0 };
  const dockTop = dock?.getBoundingClientRect().top ?? stage.bottom;
  return { toolbarPx: Math.max(0, header.bottom - stage.top), dockPx: Math.max(0, stage.bottom - dockTop) };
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
