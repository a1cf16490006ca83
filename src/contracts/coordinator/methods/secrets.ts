import { forPerson, inBackground } from '../methodDeclaration.ts';

export const secretMethods = {
  submitSecret: forPerson().anyRecord,
  storeSecret: inBackground().anyRecord,
  getBoxSecretsStatus: forPerson().noArgs,
  setBoxSecrets: inBackground().anyRecord,
  carryBoxSecretsToBot: forPerson().anyRecord,
  revealBoxCardSecrets: forPerson().anyRecord,
};
