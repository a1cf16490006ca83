import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import {
  ConversationMessage_MessageType as MessageType,
  ConversationMessageSchema,
  SimulatedMsgReason,
} from '../../../../proto/duzaziru/v1/agent_shared_pb.js';
import { buildConversationOutline } from './conversationOutline.ts';

const outlineOf = (...messages: MessageInitShape<typeof ConversationMessageSchema>[]) =>
  buildConversationOutline(
    messages.map((message, index) => create(ConversationMessageSchema, { bubbleId: `${index}`, ...message })),
  );
const [type, ai] = [MessageType.HUMAN, MessageType.AI];
const woken = { type, isSimulatedMsg: true, simulatedMsgReason: SimulatedMsgReason.SUBSCRIPTION };

test('an outline says who began each turn, and what came of it', () => {
  expect(
    outlineOf(
      { type: ai, text: 'Ready' },
      { type, text: ' ' },
      { type, text: 'Tidy up', submitter: 'Ines' },
      { type, text: 'Faster', turnSteer: true },
      { type: ai, text: 'Hm', thinking: {} },
      { type: ai, text: 'Done', bubbleId: '5:sent' },
      { ...woken, text: 'Review on https://github.com/a/b/pull/1' },
      { ...woken },
      { type, text: 'Go on', isSimulatedMsg: true },
    ),
  ).toEqual([
    { id: '0', kind: 'assistant', text: 'Ready', turn: 0 },
    { id: '2', kind: 'human', text: 'Tidy up', turn: 1, submitter: 'Ines' },
    { id: '5:sent', kind: 'sent', text: 'Done', turn: 1 },
    {
      id: '6',
      kind: 'wake',
      text: 'Review on https://github.com/a/b/pull/1',
      turn: 2,
      wake: { source: 'github', url: 'https://github.com/a/b/pull/1' },
    },
    { id: '7', kind: 'wake', text: '', turn: 3, wake: { source: 'unknown' } },
  ]);
});
