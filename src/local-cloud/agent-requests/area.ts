import type { CloudArea, CloudParts } from '../parts.ts';
import { cardCommands } from './cardCommands.ts';
import { cardMethods } from './cardMethods.ts';
import { draft } from './drafts.ts';
import { approve, tool } from './permissions.ts';
import { ask } from './questions.ts';
import { secret } from './secrets.ts';
import { form } from './userForms.ts';

/** What a Bot asks of its user, and how the user answers. */
export const agentRequestArea = (parts: CloudParts): CloudArea => ({
  methods: cardMethods(parts),
  commands: cardCommands,
  scripts: { 'Questions and permissions': { ask, approve, tool, form, draft, secret } },
});
