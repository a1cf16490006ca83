import type { MessageId } from '../../../foundation/messages/defineMessages.ts';

/*
 * The chooser is offered to users without a main Bot. It opens at `intro`, and from there leads to a list of their
 * Bots. While an operation runs, only its end, or a main Bot that appears by other means, changes anything.
 */
export type MainAgentChooserState =
  | { kind: 'closed'; reason: 'not-offered' | 'dismissed' }
  /** `sawPointer`: the backend itself has named a main Bot. */
  | { kind: 'closed'; reason: 'completed'; sawPointer: boolean }
  | ({ kind: 'open'; busy: 'set' | 'add' | null; error: MessageId | null } & (
      | { step: 'intro' }
      | { step: 'chooser'; pickedId: string | null }
    ));

export type MainAgentChooserEvent =
  | {
      kind:
        | 'eligible'
        | 'useExisting'
        | 'back'
        | 'confirm'
        | 'addNow'
        | 'aborted'
        | 'pointerUnknown'
        | 'dismiss';
    }
  | { kind: 'pick'; agentId: string }
  | { kind: 'settled'; result: 'ok' | { failure: MessageId } }
  | { kind: 'pointerKnown'; agentId: string | null };

export const NOT_OFFERED: MainAgentChooserState = { kind: 'closed', reason: 'not-offered' };
const INTRO: MainAgentChooserState = { kind: 'open', step: 'intro', busy: null, error: null };

export function mainAgentChooserReducer(
  state: MainAgentChooserState,
  event: MainAgentChooserEvent,
): MainAgentChooserState {
  if (event.kind === 'pointerKnown') {
    const isSeen = state.kind === 'closed' && state.reason === 'completed' && state.sawPointer;
    return event.agentId === null || isSeen
      ? state
      : { kind: 'closed', reason: 'completed', sawPointer: true };
  }
  if (state.kind === 'closed') {
    const isJustDone = state.reason === 'completed' && !state.sawPointer;
    if (event.kind === 'pointerUnknown') return isJustDone ? NOT_OFFERED : state;
    return event.kind === 'eligible' && state.reason !== 'dismissed' && !isJustDone ? INTRO : state;
  }
  if (state.busy) {
    if (event.kind === 'aborted') return NOT_OFFERED;
    if (event.kind !== 'settled') return state;
    return event.result === 'ok'
      ? { kind: 'closed', reason: 'completed', sawPointer: false }
      : { ...state, busy: null, error: event.result.failure };
  }
  if (event.kind === 'dismiss') return { kind: 'closed', reason: 'dismissed' };
  if (state.step === 'intro') {
    if (event.kind === 'useExisting')
      return { kind: 'open', step: 'chooser', pickedId: null, busy: null, error: null };
    return event.kind === 'addNow' ? { ...state, busy: 'add', error: null } : state;
  }
  switch (event.kind) {
    case 'back':
      return INTRO;
    case 'pick':
      return event.agentId === state.pickedId ? state : { ...state, pickedId: event.agentId, error: null };
    case 'confirm':
      return state.pickedId === null ? state : { ...state, busy: 'set', error: null };
    default:
      return state;
  }
}
