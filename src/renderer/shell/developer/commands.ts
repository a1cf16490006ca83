import { use, useEffect, useMemo } from 'react';
import type { UseCommands } from '../../client/paletteCommand.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const panelCode = lazyModule(() => import('./overridePanels.ts'));

/** Only for those to whom the host shows its gates. Nobody else loads the code. */
export const useCommands: UseCommands = () => {
  const texts = useTexts();
  const { experiments, desktop } = useClient();
  const importBotTemplate = use(ShellActionsContext)?.importBotTemplate;
  const snapshot = useStore(experiments.snapshots);
  const code = useStore(panelCode.loaded);
  const hasPanel = Boolean(snapshot?.featureFlags ?? snapshot?.experimentsDevPanel);
  useEffect(() => {
    if (hasPanel) reportOutcome('overrides', panelCode.preload());
  }, [hasPanel]);
  return useMemo(
    () => (snapshot && code ? code.overrideCommandsOf(snapshot, desktop, texts, importBotTemplate) : []),
    [snapshot, code, desktop, texts, importBotTemplate],
  );
};
