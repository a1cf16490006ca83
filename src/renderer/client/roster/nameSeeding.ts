import { MAX_BOT_NAME_LENGTH } from '../../../foundation/model/bots/nameLimits.ts';
import { type AgentRow, isServerHosted } from './agentRow.ts';
import type { ProfileEdits } from './profileEdits.ts';
import type { RosterContext } from './rosterContext.ts';

export interface NameSeeding {
  /** Names a Bot without a name after its first prompt. Does nothing for any other. */
  seedConversationNameFromPrompt(request: { id: string; prompt: string }): Promise<void>;
}

/** What a Bot is called when it was made without a name. */
const UNNAMED = /^(new (bot|chat))?$/i;
const NAME_WORDS = 5;

const mayBeSeeded = (row: AgentRow) =>
  isServerHosted(row) &&
  row.viewerIsOwner !== false &&
  !row.isGroup &&
  row.namedBy === undefined &&
  UNNAMED.test(row.name.trim());

/** A guess at what the server will choose: the prompt's first words. */
const nameOfPrompt = (prompt: string) =>
  prompt.trim().split(/\s+/, NAME_WORDS).join(' ').slice(0, MAX_BOT_NAME_LENGTH).toWellFormed();

export const createNameSeeding = (context: RosterContext, edits: ProfileEdits): NameSeeding => ({
  async seedConversationNameFromPrompt({ id, prompt }) {
    const row = context.rowOf(id);
    const name = nameOfPrompt(prompt);
    if (!row || !mayBeSeeded(row) || name === '') return;
    const settle = edits.show(id, edits.overrides.patchesOf(id) ? {} : { name }, 'app');
    let isSeeded = false;
    try {
      isSeeded = (await context.source.seedConversationName({ id, prompt })).outcome === 'seeded';
    } finally {
      settle(isSeeded ? 'confirm' : 'rollback');
    }
    context.refreshServerRoster();
  },
});
