import { secretProposalOf } from '../../../../card-formats/setupProposals.ts';
import type { SetupSlot } from '../../../../card-formats/teamSharedSetup.ts';
import type { BotPlugin, BotSecret } from '../../../../contracts/host/botContents.ts';
import { orvoBotSecretNameProblem } from '../../../../foundation/model/bots/botSecretRules.ts';

export interface SecretRow {
  name: string;
  checked: boolean;
  done: boolean;
  /** The user has no value of it that could be copied. */
  needsValue: boolean;
  reason?: string;
  pluginName?: string;
}

export interface SecretSources {
  /** The user's personal secrets, and those of their cards in the box. */
  ownNames: readonly string[];
  botSecrets: readonly Pick<BotSecret, 'name' | 'description'>[];
  plugins: readonly Pick<BotPlugin, 'displayName' | 'variableNames'>[];
  skillTexts: readonly string[];
}

/** What is proposed first, then what the Bot has, then the user's others. */
const rankOf = ({ checked, done }: SecretRow) => [checked, done, true].indexOf(true);

export function secretRowsOf(
  slot: SetupSlot,
  { ownNames, botSecrets, plugins, skillTexts }: SecretSources,
): SecretRow[] {
  const { secrets, reasons, fallback } = secretProposalOf(slot);
  const mentioned = new Set(skillTexts.flatMap((words) => words.match(/\w+/g) ?? []));
  return [...new Set([...ownNames, ...secrets, ...botSecrets.map(({ name }) => name)])]
    .filter((name) => !orvoBotSecretNameProblem(name))
    .sort()
    .map((name): SecretRow => {
      const held = botSecrets.find((secret) => secret.name === name);
      const pluginName = plugins.find(({ variableNames }) => variableNames.includes(name))?.displayName;
      const isProposed = fallback ? mentioned.has(name) : secrets.includes(name);
      const reason = reasons.get(name) || held?.description;
      return {
        name,
        done: held !== undefined,
        checked: !held && (isProposed || pluginName !== undefined),
        needsValue: !held && !ownNames.includes(name),
        ...(reason && { reason }),
        ...(pluginName && { pluginName }),
      };
    })
    .sort((a, b) => rankOf(a) - rankOf(b));
}
