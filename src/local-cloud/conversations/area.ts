import type { CloudArea, CloudParts } from '../parts.ts';
import { answerJson } from '../serving/loopback.ts';
import { botStateMethods } from './botStateMethods.ts';
import { chatTurnMethods } from './chatTurnMethods.ts';
import { conversationCommands } from './gatewayCommands.ts';
import { transcriptMethods } from './transcriptMethods.ts';

export const conversationArea = (parts: CloudParts): CloudArea => ({
  methods: [botStateMethods, chatTurnMethods(parts), transcriptMethods(parts)],
  commands: conversationCommands(parts),
  // While a transcript's stream is broken, the app asks here whether the backend is back. Any answer says so.
  paths: { '/': (_, response) => answerJson(response, 404, {}) },
  // With the first gate on, the app would read box Bots from the backend as well.
  gates: { tamb_transcript_server_tail: false, orvo_bot_attention_pill: true },
});
