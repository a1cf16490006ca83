import type { CardSecretOutcome } from '../../../foundation/model/bots/cardSecretOutcome.ts';
import { text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcRecord } from '../../../foundation/validate/rpcValidator.ts';
import { entry, sessionId } from '../entryArgs.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';
import { type CardAnswer, answered } from './requests.ts';

export const secretMethods = {
  submitSecret: forPerson<CardAnswer>(answered).args({ ...entry, sessionId, value: text }),
  storeSecret: inBackground().anyRecord,
  getBoxSecretsStatus: forPerson<{ cardKeys?: string[] }>().noArgs,
  setBoxSecrets: inBackground<{ isApplied?: boolean } | null>({
    reply: { type: ['object', 'null'], properties: { isApplied: { type: 'boolean' } } },
  }).args({ secrets: rpcRecord(text) }),
  carryBoxSecretsToBot: forPerson<{ outcomes: CardSecretOutcome[] }>().args({
    serverId: text,
    names: rpcArray(text),
  }),
  revealBoxCardSecrets: forPerson<{
    secrets: Record<string, string> | { name: string; value: string }[];
  }>().args({ names: rpcArray(text) }),
};
