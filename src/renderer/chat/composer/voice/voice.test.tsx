import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { documentOfPrompt, promptTextOf } from '../../../client/rich-text/promptDocument.ts';
import { parseRichTextDoc } from '../../../client/rich-text/richTextDoc.ts';
import { appendDictation } from './appendDictation.ts';
import type { Dictation, DictationTake } from '../../../client/speech/recording/dictationTypes.ts';
import { type DictationSendInput, deliverDictationTakeSend } from './dictationSend.ts';
import { attachPushToTalk } from './pushToTalk.ts';
import { useSubmitAfterDictation } from './useSpokenHere.ts';

test.each([
  ['', 'Hello', 'Hello'],
  ['Dear\nAda', 'good\nmorning', 'Dear\nAda good\nmorning'],
  ['Hello', ', Ada', 'Hello, Ada'],
  ['今日は', '晴れ', '今日は晴れ'],
])('joins %j and the dictated %j, in plain and rich text', (prompt, text, whole) => {
  const joined = appendDictation({ prompt, richText: JSON.stringify(documentOfPrompt(prompt)) }, text);
  expect([joined.prompt, promptTextOf(parseRichTextDoc(joined.richText ?? ''))]).toEqual([whole, whole]);
  expect(appendDictation({ prompt, richText: '[]' }, text)).toEqual({ prompt: whole });
});

test('a tap dictates until the next one, and a long press while it is held', () => {
  let isRecording = false;
  const controls = () => ({
    isPromptFocused: () => true,
    isProcessing: false,
    isActivating: false,
    isRecording,
    startDictation: () => (isRecording = true),
    stopDictation: () => (isRecording = false),
  });
  const detach = attachPushToTalk(document, controls, { isMac: false });
  const key = (type: string, atMs: number, repeat = false) => {
    const event = new KeyboardEvent(type, { key: 'd', ctrlKey: true, repeat, bubbles: true });
    document.body.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: atMs }));
    return isRecording;
  };
  expect([key('keydown', 0), key('keyup', 499), key('keydown', 900), key('keyup', 950)]).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect([key('keydown', 1000), key('keydown', 1300, true), key('keyup', 1500)]).toEqual([true, true, false]);
  detach();
});

const take: DictationTake = {
  takeId: 't',
  status: 'delivered',
  pendingSend: true,
  sourceSlotKey: 'a',
  intent: 'dictation',
};

test.each<[string, Partial<DictationSendInput>, number]>([
  ['delivered twice', {}, 1],
  ['still settling', { take: { ...take, status: 'settling' } }, 0],
  ['from another chat', { slotKey: 'b' }, 0],
  ['while sending is paused', { isBlocked: true }, 0],
  ['a memo beside attachments', { take: { ...take, intent: 'voice-memo' }, hasAttachments: true }, 0],
])('a dictated take, %s, is sent $2 times', (_name, change, sends) => {
  const send = vi.fn();
  const memory = { lastSentTakeId: null, heldSendSlotKey: null };
  const flags = { isSecondary: false, isBlocked: false, isSendTakenOver: false, hasAttachments: false };
  const input = { take, slotKey: 'a', canSend: true, send, clearPendingSend() {}, ...flags, ...change };
  deliverDictationTakeSend(memory, input);
  deliverDictationTakeSend(memory, input);
  expect(send).toHaveBeenCalledTimes(sends);
});

test('a message waits only for dictation into its own composer', async () => {
  const onSubmit = vi.fn();
  const snapshots = createCell({ phase: 'processing', take });
  const dictation = { snapshots, stop() {} } as unknown as Dictation;
  function Composer({ slotKey }: { slotKey: string }) {
    const submit = useSubmitAfterDictation(
      dictation,
      slotKey,
      () => 'Hello',
      () => onSubmit(slotKey),
    );
    return <button type="button" onClick={submit} />;
  }
  for (const slotKey of ['a', 'b']) {
    const { container } = await mount(<Composer slotKey={slotKey} />);
    container.querySelector('button')!.click();
  }
  expect(onSubmit.mock.calls).toEqual([['b']]);
});
