import { createContext, type ReactNode } from 'react';
import { useModalHost } from './modalHost.tsx';

/** What was pressed to open the stage. It gets the focus back, and the stage grows out of its card. */
export const StageInvokerContext = createContext<HTMLElement | null>(null);

export interface CardStageOpener<Target> {
  open(target: Target, invoker: HTMLElement): void;
  /** To be drawn by the card. `render` gives a view around a `CardStage`. */
  portal(render: (target: Target, close: () => void) => ReactNode): ReactNode;
}

export function useCardStage<Target>(): CardStageOpener<Target> {
  const host = useModalHost<{ target: Target; invoker: HTMLElement }>();
  return {
    open: (target, invoker) => host.open({ target, invoker }, invoker),
    portal: (render) =>
      host.portal(({ target, invoker }, close) => (
        <StageInvokerContext value={invoker}>{render(target, close)}</StageInvokerContext>
      )),
  };
}
