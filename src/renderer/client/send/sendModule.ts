import type { ClientModule } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createDraftsStore, type DraftsStore } from './drafts/draftsStore.ts';
import { createSendJournal, type SendJournal, type SendJournalDeps } from './sendJournal.ts';

export interface SendMembers {
  sendJournal: SendJournal;
  drafts: DraftsStore;
}

export function createSendModule(deps: Omit<SendJournalDeps, 'drafts'>): ClientModule<SendMembers> {
  const drafts = createDraftsStore(deps);
  const sendJournal = createSendJournal({ ...deps, drafts });
  return { members: { sendJournal, drafts }, ports: {}, lifecycle: combineLifecycles(sendJournal, drafts) };
}
