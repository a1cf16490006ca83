import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { otherAuthorNameOf } from './entryAuthorName.ts';

const viewer = { viewerAuthId: 'ada', viewerIsOwner: true };

test.each([
  ['the user', { role: 'user' }, null],
  ['the user, in a room', { role: 'user', fromUser: { authId: 'ada', name: 'Ada' } }, null],
  ['somebody else in a room', { role: 'user', fromUser: { authId: 'mira', name: 'Mira' } }, 'Mira'],
  ['another Bot', { role: 'user', fromAgent: { id: 'pip', name: 'Pip' } }, 'Pip'],
  ['the Bot', { role: 'assistant' }, 'Juniper'],
  ['a member of the team', { role: 'user', author: { kind: 'user', id: 'wim', name: 'Wim' } }, 'Wim'],
])('whom an answer goes to: %s', (_, author, name) => {
  const entry = { kind: 'message', id: 'e', content: 'Hello', ...author } as TranscriptEntry;
  expect(otherAuthorNameOf(englishTexts, entry, { botName: 'Juniper', authId: 'ada', viewer })).toBe(name);
});
