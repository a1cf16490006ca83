import type { CloudArea, CloudParts } from '../parts.ts';
import { accessMethods } from './accessMethods.ts';
import { inviteMethods } from './inviteMethods.ts';
import { roomPeopleMethods } from './roomPeopleMethods.ts';
import { keepStandIns } from './standIns.ts';
import { teamBotMethods } from './teamBotMethods.ts';
import { team } from './teamScript.ts';

/** Who else may use a user's Bots. */
export function sharingArea(parts: CloudParts): CloudArea {
  keepStandIns(parts);
  const isEveryday = parts.habits.newAccounts.bots === 'everyday';
  return {
    methods: [teamBotMethods(parts), ...accessMethods(parts), inviteMethods(parts), roomPeopleMethods()],
    scripts: { 'Your team': { team } },
    asks: [[/^Make a Team Bot copy of yourself for my team$/, team]],
    gates: {
      orvo_bot_group_chats: isEveryday,
      orvo_bot_multiplayer: isEveryday,
      orvo_bot_in_place_share: isEveryday,
      orvo_bot_team_bot_managers: isEveryday,
      orvo_bot_team_bot_note: isEveryday,
      orvo_bot_team_bot_page: isEveryday,
    },
  };
}
