import type { CloudArea, CloudParts } from '../parts.ts';
import { changes } from '../scripted-bot/scripts/changes.ts';
import { failures } from '../scripted-bot/scripts/failures.ts';
import { talk } from '../scripted-bot/scripts/talk.ts';
import { botStateMethods } from './botStateMethods.ts';
import { chatTurnMethods } from './chatTurnMethods.ts';
import { conversationCommands } from './gatewayCommands.ts';
import { rosterMethods } from './rosterMethods.ts';
import { transcriptMethods } from './transcriptMethods.ts';

export const conversationArea = (parts: CloudParts): CloudArea => ({
  methods: [...rosterMethods, botStateMethods, chatTurnMethods(parts), transcriptMethods(parts)],
  commands: conversationCommands(parts),
  scripts: { ...talk, ...changes, ...failures },
  // With the first gate on, the app would read box Bots from the backend as well.
  gates: { tamb_transcript_server_tail: false, orvo_bot_multiplayer: false },
});
