import type { ItemFrame } from './realtimeWire.ts';

/**
 * News under a topic, as the result of a call that the model never made. The service has the model speak of it as
 * soon as the line is quiet.
 */
export const topicEntry = (topic: string, id: string, texts: readonly string[], atMs: number): ItemFrame => ({
  type: 'conversation.item.create',
  event_id: id,
  item: {
    id,
    type: 'function_call_output',
    call_id: id,
    output: JSON.stringify({
      [topic]: texts.map((content) => ({ message: { type: 'text', content }, timestampMs: atMs })),
    }),
  },
});
