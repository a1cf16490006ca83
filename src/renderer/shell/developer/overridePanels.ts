import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { PageExperiments } from '../../../contracts/host/experiments.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { createLinkOpener } from '../../client/links/linkOpener.ts';
import type { PaletteCommand } from '../../client/paletteCommand.ts';
import type { DesktopClient } from '../../client/transport/desktopClient.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { type ExperimentHandlers, experimentsCommand } from './experimentCommands.ts';
import { type FeatureFlagHandlers, featureFlagsCommand } from './flagCommands.ts';
import { importTemplateCommand } from './importTemplateCommand.ts';

/** The host applies each override, and its next snapshot shows the result. */
export function overrideCommandsOf(
  { featureFlags, experimentsDevPanel }: PageExperiments,
  desktop: DesktopClient,
  texts: Texts,
  importBotTemplate: ((shareId: string) => void) | undefined,
): PaletteCommand[] {
  const flag = (command: ArgsOf<'applyFeatureFlagOverride'>['command']) =>
    reportOutcome('overrides', desktop.applyFeatureFlagOverride({ command }));
  const param = (command: ArgsOf<'applyExperimentOverride'>['command']) =>
    reportOutcome('overrides', desktop.applyExperimentOverride({ command }));
  const shared = {
    refresh: () => reportOutcome('overrides', desktop.refreshFeatureFlags()),
    openExternal: createLinkOpener(desktop),
  };
  const featureFlagHandlers: FeatureFlagHandlers = {
    ...shared,
    setOverride: (name, value) => flag({ kind: 'set', name, value }),
    clearOverride: (name) => flag({ kind: 'clear', name }),
    clearAllOverrides: () => flag({ kind: 'clear-all' }),
    setAllToBundled: () => flag({ kind: 'set-all-bundled' }),
  };
  const experimentHandlers: ExperimentHandlers = {
    ...shared,
    setOverride: (override) => param({ kind: 'set', ...override }),
    clearOverride: (override) => param({ kind: 'clear', ...override }),
    clearExperimentOverrides: (experiment) => param({ kind: 'clear-experiment', experiment }),
    clearAllOverrides: () => param({ kind: 'clear-all' }),
  };
  return [
    ...(featureFlags ? [featureFlagsCommand(featureFlags, featureFlagHandlers, texts)] : []),
    ...(experimentsDevPanel ? [experimentsCommand(experimentsDevPanel, experimentHandlers, texts)] : []),
    ...(importBotTemplate ? [importTemplateCommand(importBotTemplate, texts)] : []),
  ];
}
