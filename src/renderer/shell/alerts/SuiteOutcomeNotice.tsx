import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const SuiteOutcomeToast = lazyModule(() => import('../../connectors/suites/SuiteOutcomeToast.tsx')).component(
  (module) => module.SuiteOutcomeToast,
);

/** An open marketplace shows the outcome itself. */
export function SuiteOutcomeNotice() {
  const { outcomeSnapshots, sheetHostSnapshots } = useClient().mcp.connectorSuite;
  const isElsewhere = useStore(sheetHostSnapshots);
  return useStore(outcomeSnapshots) && !isElsewhere && <SuiteOutcomeToast />;
}
