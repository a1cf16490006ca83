import { normalizeMcpAccountKey } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import { text } from '../../../foundation/validate/namedValidators.ts';
import { rpcRecord } from '../../../foundation/validate/rpcValidator.ts';
import { createSharedValue } from '../persistence/sharedValue.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { type ConnectorIdentity, connectorKeyOf } from './mcp/connectorKeys.ts';

export type AccountNames = Readonly<Record<string, string>>;

const names = rpcRecord(text);
const NO_NAMES: AccountNames = {};

/** What the user calls their accounts, by `connectorKeyOf`. The backend keeps a name only in small letters. */
export function createAccountNamesStore(registry: SliceRegistry) {
  const shared = createSharedValue<AccountNames>({
    registry,
    slice: 'connector-account-names',
    initial: NO_NAMES,
    parse(stored) {
      const checked = names.check(stored, []);
      return checked.ok ? checked.value : undefined;
    },
  });
  return {
    ...shared,
    note(serverIdentifier: ConnectorIdentity['serverIdentifier'], typed: string) {
      const key = connectorKeyOf({ serverIdentifier, accountKey: normalizeMcpAccountKey(typed) });
      shared.change((all) => ({ ...all, [key]: typed.trim() }));
    },
  };
}
