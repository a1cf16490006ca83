import { createCell } from '../../../foundation/resources/cell.ts';

/** Null while no cycle is in progress. The order is the one that the cycle began with. */
export type AgentSwitcherState = { cursorAgentId: string; frozenOrder: readonly string[] } | null;

interface Place {
  sidebarOrder: readonly string[];
  currentAgentId: string | null;
}

function advanceAgentSwitcher(
  state: AgentSwitcherState,
  { sidebarOrder, currentAgentId, direction }: Place & { direction: 1 | -1 },
): AgentSwitcherState {
  const frozenOrder = state?.frozenOrder ?? sidebarOrder;
  if (frozenOrder.length < 2) return null;
  const index = frozenOrder.indexOf(state?.cursorAgentId ?? currentAgentId ?? '');
  const next = index < 0 ? Math.min(direction, 0) : (index + direction) % frozenOrder.length;
  return { cursorAgentId: frozenOrder.at(next)!, frozenOrder };
}

export interface SwitcherInputs {
  /** Read when the key is pressed, so that nobody has to follow the roster for it. */
  readPlace(): Place;
  onSelectAgent(agentId: string): void;
}

/**
 * Control+Tab moves a cursor through the Bots, and letting go of Control selects. It listens for keys while it has
 * subscribers.
 */
export function createAgentSwitcher(first: SwitcherInputs) {
  const state = createCell<AgentSwitcherState>(null, { name: 'agent-switcher' });
  let inputs = first;
  let followers = 0;
  let listening = new AbortController();
  const cancel = () => state.set(null);

  function onKeyDown(event: KeyboardEvent) {
    const isStep = event.key === 'Tab' && event.ctrlKey && !event.metaKey && !event.altKey;
    if (!isStep && !(event.key === 'Escape' && state.get())) return;
    event.preventDefault();
    event.stopPropagation();
    const direction = event.shiftKey ? -1 : 1;
    state.set(isStep ? advanceAgentSwitcher(state.get(), { ...inputs.readPlace(), direction }) : null);
  }
  function onKeyUp(event: KeyboardEvent) {
    const cycle = state.get();
    if (event.key !== 'Control' || !cycle) return;
    cancel();
    inputs.onSelectAgent(cycle.cursorAgentId);
  }

  return {
    getCursorAgentId: () => state.get()?.cursorAgentId ?? null,
    acceptInputs(next: SwitcherInputs) {
      inputs = next;
    },
    subscribe(listener: () => void) {
      if (followers++ === 0) {
        listening = new AbortController();
        const { signal } = listening;
        addEventListener('keydown', onKeyDown, { signal, capture: true });
        addEventListener('keyup', onKeyUp, { signal });
        addEventListener('blur', cancel, { signal });
      }
      const stop = state.subscribe(listener);
      return () => {
        stop();
        if (--followers > 0) return;
        listening.abort();
        cancel();
      };
    },
  };
}
