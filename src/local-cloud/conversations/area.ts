import type { CloudArea, CloudParts } from '../parts.ts';
import { answerJson } from '../serving/loopback.ts';
import { changes } from '../scripted-bot/scripts/changes.ts';
import { entries } from '../scripted-bot/scripts/entries.ts';
import { failures } from '../scripted-bot/scripts/failures.ts';
import { files } from '../scripted-bot/scripts/files.ts';
import { richText } from '../scripted-bot/scripts/richText.ts';
import { talk } from '../scripted-bot/scripts/talk.ts';
import { botStateMethods } from './botStateMethods.ts';
import { chatTurnMethods } from './chatTurnMethods.ts';
import { conversationCommands } from './gatewayCommands.ts';
import { transcriptMethods } from './transcriptMethods.ts';

export const conversationArea = (parts: CloudParts): CloudArea => ({
  methods: [botStateMethods, chatTurnMethods(parts), transcriptMethods(parts)],
  commands: conversationCommands(parts),
  // While a transcript's stream is broken, the app asks here whether the backend is back. Any answer says so.
  paths: { '/': (_, response) => answerJson(response, 404, {}) },
  scripts: {
    'Rich text': richText,
    'Pictures and files': files,
    'Taking time': talk,
    'Other kinds of rows': entries,
    'Changing this conversation': changes,
    'Going wrong': failures,
  },
  // With the first gate on, the app would read box Bots from the backend as well.
  gates: { tamb_transcript_server_tail: false, orvo_bot_attention_pill: true },
});
