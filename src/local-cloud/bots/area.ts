import type { CloudArea, CloudParts } from '../parts.ts';
import { botCommands } from './botCommands.ts';
import { botMethods } from './botMethods.ts';
import { mainBotMethods } from './mainBot.ts';

/** Which Bots a user has, and what they are like. */
export const botArea = (parts: CloudParts): CloudArea => ({
  methods: [...botMethods(parts), mainBotMethods],
  commands: botCommands,
});
