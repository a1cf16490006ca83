import { text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcRecord } from '../../../foundation/validate/rpcValidator.ts';
import { entry, sessionId } from '../entryArgs.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';
import type { CardAnswer } from './requests.ts';

export const secretMethods = {
  submitSecret: forPerson<CardAnswer>().args({ ...entry, sessionId, value: text }),
  storeSecret: inBackground().anyRecord,
  getBoxSecretsStatus: forPerson<{ cardKeys?: string[] }>().noArgs,
  setBoxSecrets: inBackground().args({ secrets: rpcRecord(text) }),
  carryBoxSecretsToBot: forPerson().args({ serverId: text, names: rpcArray(text) }),
  revealBoxCardSecrets: forPerson().args({ names: rpcArray(text) }),
};
