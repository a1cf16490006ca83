import { isOneOf } from '../validate/records.ts';
import {
  VOICE_CALL_OVERHEARD_TOOL,
  VOICE_CALL_WORK_LANDED_TOOL,
  VOICE_CALL_WORK_STARTED_TOOL,
} from './callTools.ts';
import type { ItemFrame } from './realtimeWire.ts';
import { topicEntry } from './topicEntry.ts';

/** `ack`: a task was taken. `progress` and `outcome`: something came of it. `overheard`: what goes on meanwhile. */
export type NudgeKind = 'ack' | 'progress' | 'outcome' | 'overheard';

/** `async-update`: the service itself has the model speak of news. Otherwise the page asks it to. */
export type NudgeWire = 'async-update' | 'seeded-tool-pair';

/** News for the model, ready to be written into its conversation. */
export interface Seed {
  callId: string;
  /** The task that it answers; may be empty. */
  request: string;
  kind: NudgeKind;
  texts: readonly string[];
  atMs: number;
}

const SEEDED_TOOL = VOICE_CALL_WORK_LANDED_TOOL;
const CALL_ID_PREFIX = 'seeded-nudge';
const SEEDED_ARGUMENTS = '{}';
const SPOKEN_KINDS: readonly NudgeKind[] = ['progress', 'outcome'];

const toolsByKind: Readonly<Record<NudgeKind, string>> = {
  ack: VOICE_CALL_WORK_STARTED_TOOL,
  progress: SEEDED_TOOL,
  outcome: SEEDED_TOOL,
  overheard: VOICE_CALL_OVERHEARD_TOOL,
};

const earnsASpokenTurn = (kind: NudgeKind): boolean => SPOKEN_KINDS.includes(kind);
const seededTool = (kind: NudgeKind): string => toolsByKind[kind];

function progressNote({ kind, texts, atMs }: Seed): object {
  const at = new Date(atMs).toISOString().replace(/\.\d+Z$/, 'Z');
  return kind === 'overheard'
    ? { status: 'in progress', steps: texts, at }
    : { status: 'landed', updates: texts, at };
}

function delivery({ kind }: Pick<Seed, 'kind'>, wire: NudgeWire): 'orchestrated' | 'asked' | 'filed' {
  if (!earnsASpokenTurn(kind)) return 'filed';
  return wire === 'async-update' ? 'orchestrated' : 'asked';
}

/** A call that the model never made, and its result. */
const pair = (seed: Seed): ItemFrame[] => [
  {
    type: 'conversation.item.create',
    item: {
      type: 'function_call',
      name: seededTool(seed.kind),
      call_id: seed.callId,
      arguments: SEEDED_ARGUMENTS,
    },
  },
  {
    type: 'conversation.item.create',
    item: {
      type: 'function_call_output',
      call_id: seed.callId,
      output: JSON.stringify(progressNote(seed)),
    },
  },
];

export const VoiceCallItemSeeding = {
  SEEDED_TOOL,
  OVERHEARD_TOOL: VOICE_CALL_OVERHEARD_TOOL,
  CALL_ID_PREFIX,
  SPOKEN_KINDS,
  OVERHEARD_CHAR_LIMIT: 500,
  callId: (nudgeId: string): string => `${CALL_ID_PREFIX}-${nudgeId}`,
  isNudgeKind: (value: unknown): value is NudgeKind =>
    isOneOf(['ack', 'progress', 'outcome', 'overheard'], value),
  seededTool,
  progressNote,
  earnsASpokenTurn,
  delivery,
  pair,
  frames: (seed: Seed, wire: NudgeWire): ItemFrame[] =>
    delivery(seed, wire) === 'orchestrated'
      ? [topicEntry(SEEDED_TOOL, seed.callId, seed.texts, seed.atMs)]
      : pair(seed),
};
