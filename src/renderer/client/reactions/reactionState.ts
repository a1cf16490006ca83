/** An emoji, or null for no reaction. */
export type ReactionValue = string | null;

export interface Reactor {
  /** "me" for the Bot's owner, else the viewer's user id. */
  by: string;
  isMine(by: string): boolean;
}

export interface ReactionOwner {
  reactor: Reactor;
  sessionId: string;
}

export interface ReactionSend {
  id: number;
  /** What the server will hold afterwards, if it held `confirmed` before. The two always differ. */
  expected: ReactionValue;
  confirmed: ReactionValue;
}

export interface Marks {
  nowMs: number;
  /** Only a read with a greater number began after this moment. */
  readSequence: number;
}

export interface Tracked extends ReactionOwner {
  /** This client's sends whose updates are still to come, oldest first. */
  echoes: readonly ReactionSend[];
  /** Values that this client has had, so that a late report of one isn't taken for somebody else's change. */
  produced: readonly ReactionValue[];
}

export type ReactionSyncState = Tracked &
  (
    | { state: 'sending'; desired: ReactionValue; send: ReactionSend; latest?: ReactionValue }
    | { state: 'awaiting-echo'; value: ReactionValue; acked: number }
    /** `isOwed`: the user has tapped since the last send, so the intent is to be sent once the server's value is known. */
    | { state: 'holding'; intent: ReactionValue; isOwed: boolean; awaited: number; heldSince: Marks }
    | { state: 'rolled-back'; value: ReactionValue; failed: ReactionSend; failedAt: Marks }
  );

export type ReactionSyncEvent =
  | ({ kind: 'tap'; emoji: string; server: ReactionValue; sendId: number; marks: Marks } & ReactionOwner)
  | { kind: 'ack' | 'fail'; sendId: number; nextSendId: number; marks: Marks }
  | { kind: 'report'; server: ReactionValue; arrival: number; nextSendId: number }
  | { kind: 'read'; server: ReactionValue; readSequence: number; nextSendId: number }
  | { kind: 'expire'; sendId: number; marks: Marks };

export interface ReactionTransition {
  /** Null: the transcript's value shows. */
  next: ReactionSyncState | null;
  isForeign: boolean;
  /** The emoji to toggle. */
  send?: { id: number; emoji: string };
  wait?: { kind: 'echo' | 'reread'; sendId: number };
  resync?: true;
}

export function shownValueOf(state: ReactionSyncState): ReactionValue {
  if (state.state === 'sending') return state.desired;
  return state.state === 'holding' ? state.intent : state.value;
}
