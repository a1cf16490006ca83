import { rpcObject } from '../../../../../foundation/validate/rpcValidator.ts';
import { vaultPaneFields, type VaultPaneParams } from '../../../../commerce/vault/pane/vaultPaneParams.ts';
import { declarePaneWith, focusSetting } from '../../../declarePane.ts';

export default declarePaneWith<VaultPaneParams>(rpcObject({ ...vaultPaneFields, focusSetting }), {
  // A search and an open form stay while the tab changes.
  followsParams: true,
});
