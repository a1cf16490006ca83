import { act, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { onTestFinished } from 'vitest';

export interface Mounted {
  container: HTMLElement;
  render(view: ReactNode): Promise<void>;
  unmount(): Promise<void>;
}

/** Puts a view into the document until the test ends. Wrap what changes it afterwards in React's `act`. */
export async function mount(view: ReactNode): Promise<Mounted> {
  const settings = globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean };
  settings.IS_REACT_ACT_ENVIRONMENT = true;
  const container = document.body.appendChild(document.createElement('div'));
  const root = createRoot(container);
  const unmount = async () => {
    await act(async () => root.unmount());
    container.remove();
  };
  onTestFinished(async () => {
    await unmount();
    delete settings.IS_REACT_ACT_ENVIRONMENT;
  });
  const render = (next: ReactNode) => act(async () => root.render(next));
  await render(view);
  return { container, render, unmount };
}
