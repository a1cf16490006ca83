import type { CloudArea, CloudParts } from '../parts.ts';
import { catalogueMethods } from './catalogueMethods.ts';
import { fileMethods } from './fileMethods.ts';
import { inboxMethods } from './inboxMethods.ts';
import { managementMethods } from './managementMethods.ts';
import { pinMethods } from './pinMethods.ts';
import { pluginMethods } from './pluginMethods.ts';
import { reviewMethods } from './reviewMethods.ts';
import { secretMethods } from './secretMethods.ts';
import { skillCommands, skillMethods } from './skillMethods.ts';

const MANAGE_GATES = [
  'orvo_bot_manage_screen',
  'orvo_bot_service_accounts',
  'orvo_bot_team_bot_details_panel',
  'orvo_bot_consistent_ia',
  'orvo_bot_team_review_queue',
  'orvo_bot_profile_tabs',
  'orvo_bot_profile_automations',
  'orvo_bot_pre_share_disclosure',
];

/** What a Bot has and knows. */
export const botContentArea = (parts: CloudParts): CloudArea => ({
  gates: Object.fromEntries(MANAGE_GATES.map((gate) => [gate, parts.habits.newAccounts.bots === 'everyday'])),
  commands: skillCommands(parts),
  methods: [
    secretMethods(parts),
    fileMethods(parts),
    inboxMethods(parts),
    reviewMethods(parts),
    managementMethods(parts),
    pinMethods,
    pluginMethods,
    ...skillMethods,
    catalogueMethods,
  ],
});
