import { flag, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcNullable,
  rpcObject,
  rpcOptional,
} from '../../../foundation/validate/rpcValidator.ts';
import type { SliceRegistry } from '../../client/persistence/sliceRegistry.ts';

const mainBot = rpcObject({
  /** Whose Bot it is. */
  accountSlot: nonEmptyText,
  id: nonEmptyText,
  /** The user's own conversation with a teammate's Bot. */
  sessionId: rpcOptional(text),
  name: text,
  avatarShape: rpcOptional(text),
  avatarColor: rpcOptional(text),
  avatarPhoto: rpcOptional(rpcNullable(text)),
  /** Whether it lives on the server. A Bot's computer takes smaller files. */
  isServerHosted: rpcOptional(flag),
});

/** The Bot that Quick Chat writes to. */
export type MainBot = Checked<typeof mainBot>;

/** The main window keeps it for the small one, which then knows it without asking first. */
export function openMainBotSlice(registry: SliceRegistry) {
  const slice = registry.register('quick-chat-bot');
  return {
    /** Fails when the host can't tell. That doesn't mean that there is none. */
    async read(): Promise<MainBot | null> {
      const read = await slice.read(null);
      if (read.kind !== 'envelope') return null;
      const checked = mainBot.check(read.envelope.value, []);
      read.receipt.classify(checked.ok ? 'ok' : 'corrupt');
      return checked.ok ? checked.value : null;
    },
    write: (bot: MainBot | null) => (bot ? slice.write(null, bot) : slice.clear(null)),
  };
}
