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
import { keptOfBot, takeFrom } from './keptOfBot.ts';

const secretsOf = (context: HandlerContext, id: string) =>
  keptOfBot<BotSecret[]>(context, id, 'secrets', () => []);

const wireOf = (secret: BotSecret) => ({
  ...secret,
  createdAtMs: BigInt(secret.createdAtMs),
  updatedAtMs: BigInt(secret.updatedAtMs),
});

/** A value is checked and dropped. */
export const secretMethods = ({ clock }: CloudParts) =>
  backendMethods('OrvoBotService', VaultMethods, {
    listOrvoBotSecrets: ({ id }, context) => ({ secrets: secretsOf(context, id).map(wireOf) }),
    putOrvoBotSecret({ id, name, description, value }, context) {
      if (orvoBotSecretNameProblem(name)) throw new Refused('invalid', 'That isn’t a name for a secret.');
      if (orvoBotSecretValueProblem(value))
        throw new Refused('invalid', 'A secret has 8 characters to 4 KiB.');
      const secrets = secretsOf(context, id);
      const known = secrets.find((secret) => secret.name === name);
      const secret = Object.assign(known ?? { name, createdAtMs: clock.now() }, {
        description,
        updatedAtMs: clock.now(),
      });
      if (!known) secrets.push(secret);
      return { secret: wireOf(secret) };
    },
    deleteOrvoBotSecret({ id, name }, context) {
      takeFrom(secretsOf(context, id), (secret) => secret.name === name);
      return {};
    },
  });
