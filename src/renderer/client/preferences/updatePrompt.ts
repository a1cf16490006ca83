import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { UpdateState } from '../../../contracts/host/updateStatus.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { Reports } from '../telemetry/reports.ts';

type PromptReport = ArgsOf<'reportUpdatePrompt'>;

export type PromptSurface = PromptReport['surface'];
export type PromptAction = PromptReport['action'];

/** What a part of the window says about updates. */
export interface PromptFacts {
  kind: PromptReport['kind'];
  targetVersion?: string | undefined;
}

export interface UpdatePrompt extends PromptFacts {
  surface: PromptSurface;
}

/** An absent state means that nothing is known yet. */
export function promptFactsOf(state: UpdateState | undefined): PromptFacts {
  switch (state?.type) {
    case 'checking':
      return { kind: 'progress' };
    case 'available':
    case 'downloading':
    case 'staging':
      return { kind: 'progress', targetVersion: state.version };
    case 'ready':
      return { kind: 'ready', targetVersion: state.version };
    case 'move-required':
      return { kind: 'error', targetVersion: state.version };
    case 'idle':
      return { kind: state.lastCheck?.result === 'error' ? 'error' : 'check' };
    default:
      return { kind: 'check' };
  }
}

export type UpdatePromptReporter = ReturnType<typeof createUpdatePromptReporter>;

/** Tells the maker which prompts were seen, each once, and all that was done with them. */
export function createUpdatePromptReporter(reports: Pick<Reports, 'reportUpdatePrompt'>) {
  const shown = new Set<string>();
  const ship = (action: PromptAction, { surface, kind, targetVersion }: UpdatePrompt) =>
    reports.reportUpdatePrompt({ surface, action, kind, ...withoutAbsent({ targetVersion }) });
  const reportShown = (prompt: UpdatePrompt) => {
    const key = `${prompt.surface}|${prompt.kind}|${prompt.targetVersion ?? ''}`;
    if (shown.has(key)) return;
    shown.add(key);
    ship('shown', prompt);
  };
  return {
    reportShown,
    reportAction: ({ action, ...prompt }: UpdatePrompt & { action: PromptAction }) => ship(action, prompt),
    reportPaletteShown(state: UpdateState | undefined) {
      if (state?.type !== 'disabled') reportShown({ surface: 'palette', ...promptFactsOf(state) });
    },
  };
}
