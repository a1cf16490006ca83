import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject } from '../../../foundation/validate/rpcValidator.ts';

/** What the pages keep across restarts: texts under keys. */
export const clientPersistenceMethods = {
  readClientPersistence: rpcMethod<string | null>().args({ key: text }),
  /** Both lists hold key prefixes. */
  readManyClientPersistence: rpcMethod<Record<string, string>>().args({
    include: rpcArray(text),
    exclude: rpcArray(text),
  }),
  writeClientPersistence: rpcMethod().args({ key: text, value: text }),
  removeClientPersistence: rpcMethod().args({ key: text }),
  listClientPersistenceKeys: rpcMethod<string[]>().args({ prefix: text }),
  /** The answer to `close-began`: the page has nothing left to write. */
  noteReadyToClose: rpcMethod().noArgs,

  // Older versions kept these texts in the page itself.
  hasMigratedClientPersistence: rpcMethod<boolean>().noArgs,
  migrateClientPersistence: rpcMethod().args({ entries: rpcArray(rpcObject({ key: text, value: text })) }),
};
