import { MINUTE_MS } from '../timing/durations.ts';
import { anyValue, number, text } from '../validate/namedValidators.ts';
import { isOneOf, isStringArray } from '../validate/records.ts';
import { rpcArray, rpcObject } from '../validate/rpcValidator.ts';
import { type CallMacHelper, callMacHelper } from './callMacHelper.ts';
import { readReply, reasonClassOf } from './helperErrors.ts';
import type { HelperReply } from './request.ts';

const LIMIT_MS = MINUTE_MS;
const PROMPT_LIMIT_MS = 2 * MINUTE_MS;
const READ_RETRY = { budgetMs: 15_000, afterClosed: 1 };

export type MessagesPrompt = 'automation' | 'fullDiskAccess' | 'contacts';

/** To a chat, or to a participant over a service. The text is in a file, where no process list shows it. */
export type HelperMessage = { textFile: string } & ({ chatId: string } | { to: string; service: string });

export interface MessagesClientOptions {
  installDir: string;
  call?: CallMacHelper;
  /** Hears the class of a failure, never its text. */
  onHelperFailure?(verb: string, reasonClass: string): void;
  draftCardSends?: boolean;
}

const grantStateOf = (value: unknown) => (isOneOf(['granted', 'denied'], value) ? value : 'not-asked');

const abilitiesOf = ({ version, verbs }: HelperReply) => ({
  version: typeof version === 'string' || typeof version === 'number' ? version : undefined,
  verbs: isStringArray(verbs) ? verbs : [],
});

export class MacMessagesHelperClient {
  readonly #options: MessagesClientOptions;

  constructor(options: MessagesClientOptions) {
    this.#options = options;
  }

  async snapshotMessagesDb() {
    const reply = await this.#ask('snapshot-messages-db', {});
    return { ...readReply(rpcObject({ dir: text }), reply), ...abilitiesOf(reply) };
  }

  async copyAttachment(from: string): Promise<{ path: string }> {
    return readReply(rpcObject({ path: text }), await this.#ask('copy-attachment', { from }));
  }

  async sendMessage(message: HelperMessage): Promise<{ via: 'chat_id' | 'participant' }> {
    const { via } = await this.#ask('send-message', {
      ...message,
      ...(this.#options.draftCardSends && { holdsQuit: true }),
    });
    return { via: via === 'chat_id' ? via : 'participant' };
  }

  async checkPermissions(prompt?: MessagesPrompt) {
    const reply = await this.#ask(
      'check-messages-permissions',
      { prompt },
      prompt ? PROMPT_LIMIT_MS : LIMIT_MS,
    );
    return {
      ...abilitiesOf(reply),
      fullDiskAccess: reply.fullDiskAccess === true,
      automation: grantStateOf(reply.automation),
      contacts: grantStateOf(reply.contacts),
      prompted: reply.prompted === true,
    } as const;
  }

  async findContacts(query: string, limit: number) {
    const reply = await this.#ask('find-contacts', { query, limit });
    return {
      ...(typeof reply.region === 'string' && { region: reply.region }),
      ...readReply(rpcObject({ total: number, contacts: rpcArray(anyValue) }), reply),
    };
  }

  /** Handles that belong to nobody are left out. */
  async resolveHandles(handles: readonly string[]): Promise<{ handle: string; name: string }[]> {
    const people = rpcArray(rpcObject({ handle: text, name: text }));
    return readReply(rpcObject({ people }), await this.#ask('resolve-handles', { handles })).people;
  }

  async #ask(verb: string, parameters: object, timeoutMs = LIMIT_MS): Promise<HelperReply> {
    const { installDir, call = callMacHelper, onHelperFailure } = this.#options;
    // A helper that hung up may have sent the message first.
    const retry = verb === 'send-message' ? undefined : READ_RETRY;
    try {
      return await call(verb, parameters, timeoutMs, { installDir, retry });
    } catch (error) {
      onHelperFailure?.(verb, reasonClassOf(error));
      throw error;
    }
  }
}
