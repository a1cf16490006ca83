import type { CloudArea, CloudParts } from '../parts.ts';
import { act } from '../scripted-bot/scripts/actInApp.ts';
import { appearance, publish, resources } from './aboutTheBot.ts';
import { approve, consent } from './approvals.ts';
import { cardCommands } from './cardCommands.ts';
import { cardMethods } from './cardMethods.ts';
import { grant } from './connectorGrants.ts';
import { cookies, permission } from './devicePermissions.ts';
import { draft } from './drafts.ts';
import { tool } from './localTools.ts';
import { ask } from './questions.ts';
import { rules } from './ruleProposals.ts';
import { secret } from './secrets.ts';
import { form } from './userForms.ts';

/** What a Bot asks of its user, and how the user answers. */
export const agentRequestArea = (parts: CloudParts): CloudArea => ({
  methods: cardMethods(parts),
  commands: cardCommands(parts),
  gates: {
    orvo_bot_gmail_signature_remove: true,
    orvo_bot_publish_confirm_card: true,
    tamb_appearance_picker_card: true,
    tamb_bot_resources_card: true,
  },
  scripts: {
    'Questions and permissions': {
      ask,
      approve,
      consent,
      rules,
      tool,
      permission,
      cookies,
      grant,
      appearance,
      resources,
      publish,
      form,
      draft,
      secret,
      act,
    },
  },
});
