import { choice, flag, nonBlankText, number } from '../../../../foundation/validate/namedValidators.ts';
import { type CheckedRecord, rpcObject, rpcOptional } from '../../../../foundation/validate/rpcValidator.ts';
import type { SettingsParams } from '../../../settings-rows/anchors.ts';
import { VAULT_KINDS } from '../list/listModel.ts';

export const vaultPaneFields = {
  /** All kinds when absent. */
  vaultTab: rpcOptional(choice(...VAULT_KINDS)),
  /** An item that a link asks for. Two requests for the same one differ in `arrival`. */
  vaultItem: rpcOptional(rpcObject({ id: nonBlankText, arrival: number, isUnasked: rpcOptional(flag) })),
};
export type VaultPaneParams = SettingsParams & CheckedRecord<typeof vaultPaneFields>;
