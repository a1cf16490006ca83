import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

const ConnectorPrivacyPrompt = lazyModule(
  () => import('../../connectors/privacy/ConnectorPrivacyPrompt.tsx'),
).component((module) => module.ConnectorPrivacyPrompt);

/** Its code is needed only by those who connect such a service. */
export const ConnectorPrivacy = () =>
  useStoreSelector(useClient().mcp.privacyPrompt, (prompt) => prompt !== null) && <ConnectorPrivacyPrompt />;
