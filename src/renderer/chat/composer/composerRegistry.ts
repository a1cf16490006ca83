import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import type { Client } from '../../client/client.ts';
import type { AttachmentSize } from '../../platform/attachments/stagingPlan.ts';
import type { PromptEditorHandle } from './editor/editorOptions.ts';

export interface WaitingPrompt {
  prompt: string;
  send(): void;
}

/** What a window's composers keep beside their drafts. It outlives a switch of chats, and isn't stored. */
export interface ComposerRegistry {
  /** Editors of the composers on screen, by slot key. */
  fields: Map<string, PromptEditorHandle>;
  /** By agent id: the view that filled the composer wants to know when the prompt goes out. */
  onSent: Map<string, () => void>;
  /** The line above each composer, by slot key. */
  notices: Cell<ReadonlyMap<string, string>>;
  /** Files that are still being taken in, by slot key. */
  arriving: Map<string, Set<AttachmentSize>>;
  /** By slot key, while files are being taken in: whether all of them have come. */
  intakes: Map<string, Promise<boolean>>;
  /** By slot key: when the notice appeared that some of the latest files weren't taken. */
  refusedAtMs: Map<string, number>;
  /** By slot key: what goes out once its files have come. */
  waitingPrompts: Cell<ReadonlyMap<string, WaitingPrompt>>;
  /** Slot keys of the composers above which a prompt that came back is offered. */
  offeredRecoveries: Set<string>;
  hasShownGroupNotice: boolean;
}

export type ComposerClient = Pick<Client, 'drafts' | 'composingPresence'>;

const registries = new WeakMap<ComposerClient['drafts'], ComposerRegistry>();

export function composerRegistryOf({ drafts }: ComposerClient): ComposerRegistry {
  const known = registries.get(drafts);
  if (known) return known;
  const registry: ComposerRegistry = {
    fields: new Map(),
    onSent: new Map(),
    notices: createCell<ReadonlyMap<string, string>>(new Map(), { name: 'composer-notices' }),
    arriving: new Map(),
    intakes: new Map(),
    refusedAtMs: new Map(),
    waitingPrompts: createCell<ReadonlyMap<string, WaitingPrompt>>(new Map(), { name: 'waiting-prompts' }),
    offeredRecoveries: new Set(),
    hasShownGroupNotice: false,
  };
  registries.set(drafts, registry);
  const { filledFromOutside } = drafts;
  filledFromOutside.subscribe(() => registry.fields.get(filledFromOutside.get() ?? '')?.leave());
  return registry;
}

/** Clears the notices with the account: they name its files, and the next account may have the same Bots. */
export function clearComposerNoticesWithAccount(client: ComposerClient & Pick<Client, 'accountSlot'>): void {
  const { notices, onSent } = composerRegistryOf(client);
  client.accountSlot.subscribe(() => {
    notices.set(new Map());
    onSent.clear();
  });
}

/** Null takes the notice away. */
export function showComposerNotice(client: ComposerClient, slotKey: string, notice: string | null): void {
  const { notices } = composerRegistryOf(client);
  const next = new Map(notices.get());
  if (notice !== null) notices.set(next.set(slotKey, notice));
  else if (next.delete(slotKey)) notices.set(next);
}

/** Nobody reads a notice and acts on it in less time than this. */
const READ_MS = 3000;

/**
 * Clears the notice when a prompt goes out, unless it has just appeared: the user may not have read yet that a file was
 * refused.
 */
export function clearReadNotice(client: ComposerClient, slotKey: string): void {
  const { refusedAtMs } = composerRegistryOf(client);
  if (performance.now() - (refusedAtMs.get(slotKey) ?? -Infinity) > READ_MS)
    showComposerNotice(client, slotKey, null);
}
