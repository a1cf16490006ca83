import { createCell } from '../../../foundation/resources/cell.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';

/** How much of the chat its toolbar and its input dock take. */
export interface ChatInsets {
  toolbarPx: number;
  dockPx: number;
}

export interface ChatInsetInputs {
  chat: HTMLElement | null;
  toolbar: HTMLElement | null;
  dock: HTMLElement | null;
}

export interface ChatInsetsMeter {
  /** Starts measuring, until every caller has called the returned function. */
  arm(): Stop;
  acceptInputs(inputs: ChatInsetInputs): void;
  subscribe(fn: () => void): Stop;
  read(): ChatInsets;
}

type Measure = (chat: HTMLElement, toolbar: HTMLElement, dock: HTMLElement | null) => ChatInsets;

export function createChatInsetsMeter(measure: Measure): ChatInsetsMeter {
  const insets = createCell<ChatInsets>({ toolbarPx: 0, dockPx: 0 }, { name: 'chat-insets' });
  let inputs: ChatInsetInputs = { chat: null, toolbar: null, dock: null };
  let observer: ResizeObserver | null = null;
  let armedCount = 0;

  const publish = () => {
    if (!inputs.chat || !inputs.toolbar) return;
    const next = measure(inputs.chat, inputs.toolbar, inputs.dock);
    const { toolbarPx, dockPx } = insets.get();
    if (next.toolbarPx !== toolbarPx || next.dockPx !== dockPx) insets.set(next);
  };
  const observe = () => {
    observer?.disconnect();
    for (const element of [inputs.toolbar, inputs.dock])
      if (element) observer?.observe(element, { box: 'border-box' });
  };

  return {
    arm() {
      if (armedCount++ === 0) {
        observer = new ResizeObserver(publish);
        observe();
      }
      return () => {
        if (--armedCount > 0) return;
        observer?.disconnect();
        observer = null;
      };
    },
    acceptInputs(next) {
      const hasChanged =
        next.chat !== inputs.chat || next.toolbar !== inputs.toolbar || next.dock !== inputs.dock;
      inputs = next;
      if (hasChanged) observe();
    },
    subscribe: insets.subscribe,
    read: insets.get,
  };
}
