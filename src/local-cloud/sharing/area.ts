import type { CloudArea, CloudParts } from '../parts.ts';
import { accessMethods } from './accessMethods.ts';
import { inviteMethods } from './inviteMethods.ts';
import { roomPeopleMethods } from './roomPeopleMethods.ts';
import { teamBotMethods } from './teamBotMethods.ts';

/** Who else may use a user's Bots. */
export const sharingArea = (parts: CloudParts): CloudArea => ({
  methods: [teamBotMethods(parts), ...accessMethods(parts), inviteMethods(parts), roomPeopleMethods(parts)],
  gates: { orvo_bot_multiplayer: parts.habits.newAccounts.bots === 'everyday' },
});
