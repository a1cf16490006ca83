import type {
  EntryOfKind,
  SendMessageEntry,
  SendMessagePayload,
} from '../../../../card-formats/transcriptEntry.ts';

export const NOON = new Date(2026, 5, 10, 12).getTime();

export const prompt = (id: string, more: Partial<EntryOfKind<'message'>> = {}): EntryOfKind<'message'> => ({
  id,
  kind: 'message',
  role: 'user',
  content: id,
  ...more,
});

export const sent = (
  id: string,
  message: SendMessagePayload,
  more: Partial<SendMessageEntry> = {},
): SendMessageEntry => ({
  id,
  kind: 'send-message',
  message,
  ...more,
});

export const reply = (id: string, more: Partial<SendMessageEntry> = {}, content = id) =>
  sent(id, { type: 'text', content }, more);

export const question = (id: string, more: Partial<SendMessageEntry> = {}) =>
  sent(
    id,
    { type: 'widget', widget: { prompt: 'Which?', options: [{ value: 'a', label: 'Apples' }] } },
    more,
  );

export const toolCall = (id: string): EntryOfKind<'tool-call'> => ({ id, kind: 'tool-call', name: 'shell' });

export const file = (id: string, clientNonce: string): EntryOfKind<'user-attachment'> => ({
  id,
  kind: 'user-attachment',
  file_path: `/${id}.png`,
  clientNonce,
});

export const routineEvent = (id: string, automationId = 'r', action = 'updated'): EntryOfKind<'event'> => ({
  id,
  kind: 'event',
  event: { type: 'automation-changed', automationId, automationName: id, action },
});

export const TABLE_TEXT = 'Two plums:\n\n| Fruit | Count |\n|---|---|\n| plum | 2 |\n\nDone.';
