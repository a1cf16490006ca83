import { VOICE_CALL_OVERHEARD_TOOL } from './callTools.ts';
import type { ClientFrame, ItemFrame } from './realtimeWire.ts';
import { topicEntry } from './topicEntry.ts';

const EVENT_ID_PREFIX = 'thinking-note';
const DELETE_EVENT_ID_PREFIX = 'thinking-note-delete';

const eventId = (note: number): string => `${EVENT_ID_PREFIX}-${note}`;
const deleteEventId = (itemId: string): string =>
  `${DELETE_EVENT_ID_PREFIX}-${itemId.replace(new RegExp(`^${EVENT_ID_PREFIX}-`), '')}`;

/** What the Bot thinks while it works, for the model to know and not to say. */
export const VoiceCallThinkingNotes = {
  EVENT_ID_PREFIX,
  DELETE_EVENT_ID_PREFIX,
  /** The most that one turn of the model carries. */
  PER_TURN: 20,
  eventId,
  deleteEventId,
  frame: (note: number, content: string, atMs: number): ItemFrame =>
    topicEntry(VOICE_CALL_OVERHEARD_TOOL, eventId(note), [content], atMs),
  deleteFrame: (itemId: string): ClientFrame => ({
    type: 'conversation.item.delete',
    event_id: deleteEventId(itemId),
    item_id: itemId,
  }),
  /** The note was gone already, which is as good. */
  deleteFoundNothing: (errorText: string): boolean => /^item not found\b/i.test(errorText.trim()),
};
