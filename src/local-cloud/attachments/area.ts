import { ChatTurnsMethods, OrvoBotImagePrecaptionOutcome } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import { backendMethods } from '../backend/methods.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import { boxFileCommands } from './boxCommands.ts';
import { generatedImageCommands, generatedImageMethods } from './generatedImage.ts';
import { storeMethods } from './storeMethods.ts';

/** Files on their way between the user and the Bots. */
export const attachmentArea = (parts: CloudParts): CloudArea => ({
  commands: { ...boxFileCommands(), ...generatedImageCommands },
  methods: [
    storeMethods(parts),
    generatedImageMethods,
    backendMethods('OrvoBotService', ChatTurnsMethods, {
      startOrvoBotImagePrecaption: () => ({ outcome: OrvoBotImagePrecaptionOutcome.CAPTIONED }),
    }),
  ],
});
