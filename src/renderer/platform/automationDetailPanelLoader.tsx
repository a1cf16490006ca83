import { type ComponentType, createElement, use } from 'react';
import { createListeners } from '../../foundation/ports/listeners.ts';

interface PanelModule<Props> {
  AutomationDetailPanel: ComponentType<Props>;
}

type State<Props> =
  { kind: 'idle' } | { kind: 'loaded'; module: PanelModule<Props> } | { kind: 'failed'; error: unknown };

/** Fetches the routine panel ahead of time. A panel that is shown earlier suspends until it is there. */
export function createAutomationDetailPanelLoader<Props extends object>(
  load: () => Promise<PanelModule<Props>>,
) {
  const listeners = createListeners();
  let state: State<Props> = { kind: 'idle' };
  let loading: Promise<void> | null = null;
  let component: ComponentType<Props> | null = null;

  const enter = (next: State<Props>) => {
    state = next;
    loading = null;
    listeners.tell();
  };
  const prepare = (): Promise<void> => {
    if (state.kind === 'loaded') return Promise.resolve();
    loading ??= load().then(
      (module) => enter({ kind: 'loaded', module }),
      (error: unknown) => enter({ kind: 'failed', error }),
    );
    return loading;
  };
  function Panel(props: Props) {
    if (state.kind === 'failed') throw state.error;
    if (state.kind === 'idle') use(prepare());
    return state.kind === 'loaded' ? createElement(state.module.AutomationDetailPanel, props) : null;
  }

  return {
    get Component(): ComponentType<Props> {
      component ??= state.kind === 'loaded' ? state.module.AutomationDetailPanel : Panel;
      return component;
    },
    isLoaded: () => state.kind === 'loaded',
    prepare,
    subscribe: listeners.add,
  };
}
