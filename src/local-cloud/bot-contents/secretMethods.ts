import type { HandlerContext } from '@connectrpc/connect';
import type { BotSecret } from '../../contracts/host/botContents.ts';
import {
  orvoBotSecretNameProblem,
  orvoBotSecretValueProblem,
} from '../../foundation/model/bots/botSecretRules.ts';
import { VaultMethods } from '../../proto/duzaziru/v1/vault_pb.js';
import { backendMethods } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { Refused } from '../world/refused.ts';
import { savedForBot, requireManager, takeFrom, tellUsers } from './contentAccess.ts';

const secretsOf = (context: HandlerContext, id: string) =>
  savedForBot<BotSecret[]>(context, id, 'secrets', () => []);

const wireOf = (secret: BotSecret) => ({
  ...secret,
  createdAtMs: BigInt(secret.createdAtMs),
  updatedAtMs: BigInt(secret.updatedAtMs),
});

/** Notes the secret's name and description. The value isn't kept. */
export function noteBotSecret(
  secrets: BotSecret[],
  { name, description }: Pick<BotSecret, 'name' | 'description'>,
  nowMs: number,
): BotSecret {
  const known = secrets.find((secret) => secret.name === name);
  const secret = Object.assign(known ?? { name, createdAtMs: nowMs }, { description, updatedAtMs: nowMs });
  if (!known) secrets.push(secret);
  return secret;
}

/** A value is checked and dropped. */
export const secretMethods = ({ clock }: CloudParts) =>
  backendMethods('OrvoBotService', VaultMethods, {
    listOrvoBotSecrets: ({ id }, context) => ({ secrets: secretsOf(context, id).map(wireOf) }),
    putOrvoBotSecret({ id, name, description, value }, context) {
      requireManager(context, id);
      if (orvoBotSecretNameProblem(name)) throw new Refused('invalid', 'That isn’t a name for a secret.');
      if (orvoBotSecretValueProblem(value))
        throw new Refused('invalid', 'A secret has 8 characters to 4 KiB.');
      const secret = noteBotSecret(secretsOf(context, id), { name, description }, clock.now());
      tellUsers(context, id, 'bot-secrets-changed');
      return { secret: wireOf(secret) };
    },
    deleteOrvoBotSecret({ id, name }, context) {
      requireManager(context, id);
      takeFrom(secretsOf(context, id), (secret) => secret.name === name);
      tellUsers(context, id, 'bot-secrets-changed');
      return {};
    },
  });
