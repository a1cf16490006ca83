export interface SelectionState {
  currentAgentId: string | null;
  /** The conversation was chosen, and isn't there yet. */
  isLoadPending: boolean;
  /** Empty while no thread of the conversation is open. */
  currentSessionId: string;
}

export interface VisibleAgents {
  ids: ReadonlySet<string>;
  firstVisibleId: string | null;
}

export interface SelectionFacts {
  preferredId: string | null;
  visible: VisibleAgents;
  /** The user has just chosen, and the roster hasn't followed yet. */
  isPending?: boolean;
  /** The selection to restore from the last run. */
  restoration?: { restoredSelectionId: string | null; isRosterComplete: boolean };
  /** Whether no Bot may be chosen for the user at the moment. */
  isHeld?: boolean;
}

/** Brings the selection in line with the conversations that there are. Takes settled lists only. */
export function reduceSelection(state: SelectionState, facts: SelectionFacts): SelectionState {
  const { preferredId, visible, isPending = false, restoration, isHeld = false } = facts;
  const { currentAgentId: current } = state;
  const change = (currentAgentId: string | null, isLoadPending: boolean): SelectionState => {
    if (currentAgentId === current && isLoadPending === state.isLoadPending) return state;
    const currentSessionId = currentAgentId === current ? state.currentSessionId : '';
    return { currentAgentId, isLoadPending, currentSessionId };
  };

  if (preferredId !== null && preferredId === current)
    return change(current, isPending && state.isLoadPending);
  if (state.isLoadPending) return state;
  if (current !== null && !visible.ids.has(current))
    return change(preferredId ?? visible.firstVisibleId, false);
  if (current !== null || isHeld) return state;
  const restoredId = restoration?.restoredSelectionId ?? null;
  if (restoredId !== null && visible.ids.has(restoredId)) return change(restoredId, false);
  return !restoration || restoration.isRosterComplete ? change(preferredId, false) : state;
}
