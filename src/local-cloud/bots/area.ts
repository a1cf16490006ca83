import type { CloudArea, CloudParts } from '../parts.ts';
import { botCommands, pictureCommands } from './botCommands.ts';
import { botMethods } from './botMethods.ts';
import { mainBotMethods } from './mainBot.ts';
import { BOT_PICTURE_PATH, serveBotPicture } from './profile.ts';

/** Which Bots a user has, and what they are like. */
export const botArea = (parts: CloudParts): CloudArea => ({
  methods: [...botMethods(parts), mainBotMethods],
  commands: { ...botCommands, ...pictureCommands(parts) },
  paths: { [BOT_PICTURE_PATH]: serveBotPicture(parts.accounts) },
});
