import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import {
  OrvoBotTranscriptEntryDeleteSchema,
  OrvoBotTranscriptEntrySchema,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import { type AgentState, applyDeletion, applyEntry, applyListing } from './agentState.ts';
import { createAgentStates } from './agentStates.ts';
import { row } from './testing/scriptedTail.ts';

const entry =
  (...of: Parameters<typeof row>) =>
  (state: AgentState) => {
    const made = create(OrvoBotTranscriptEntrySchema, row(...of));
    return applyEntry(state, made, made.body, { replay: false });
  };
const deletion = (seq: number, updatedSeq: number, entryId?: string) => (state: AgentState) =>
  applyDeletion(
    state,
    create(OrvoBotTranscriptEntryDeleteSchema, {
      seq: BigInt(seq),
      updatedSeq: BigInt(updatedSeq),
      ...(entryId && { entryId }),
    }),
  );

/** The chat was listed with entries at 10 and 12; at 11 stands a row that shows nothing. */
function listedState() {
  const states = createAgentStates({ clock: createManualClock(), post() {}, log() {} });
  const state = states.lookUp('bot');
  const rows = [row(10, 10), row(11, 11, { body: new Uint8Array() }), row(12, 12)].map((init) =>
    create(OrvoBotTranscriptEntrySchema, init),
  );
  applyListing(state, rows, new Map(rows.map(({ seq, body }) => [seq, body ?? new Uint8Array()])));
  return state;
}

test.each([
  ['the same version again', entry(12, 12), []],
  ['an older version', entry(12, 9), []],
  ['a newer version', entry(12, 20), ['updated e12']],
  ['a new row at the end', entry(13, 20), ['appended e13']],
  ['a row of older history that was never listed', entry(5, 20), ['updated e5']],
  ['another entry in the place of one', entry(12, 20, { entryId: 'new' }), ['removed e12', 'appended new']],
  ['a version that shows nothing', entry(12, 20, { body: new Uint8Array() }), []],
  ['a first entry in the middle, which the pages can’t place', entry(11, 20), ['to be listed again']],
  ['a deletion', deletion(12, 20), ['removed e12']],
  ['a deletion from before the held version', deletion(12, 9), []],
  ['a deletion of what was never seen', deletion(3, 20, 'e3'), ['removed e3']],
  ['a deletion that names nothing that was seen', deletion(3, 20), []],
] as const)('for %s, the changes are $2', (_, apply, expected) => {
  const state = listedState();
  const changes = apply(state).map((change) => {
    if (change.type === 'cleared') return change.type;
    return `${change.type} ${change.type === 'removed' ? change.id : change.entry.id}`;
  });
  expect([...changes, ...(state.needsRehydrate ? ['to be listed again'] : [])]).toEqual(expected);
});
