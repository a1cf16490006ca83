import { useCallback, useEffect, useMemo } from 'react';
import type { TemplateExportPolicy } from '../../../contracts/coordinator/methods/templates.ts';
import type { BotTemplate } from '../../../foundation/model/bots/botTemplate.ts';
import { mergeOpenedAndFetchedTemplate } from '../../../foundation/model/bots/mergeBotTemplates.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import { TEMPLATES_AREA } from './templateReads.ts';
import { bestCopyOf, mergeShareFacts, readyValue, shareOf } from './templateState.ts';

export function useVersionRead({ shareId, version }: BotTemplate): ReadState<BotTemplate> | undefined {
  return useStoreSelector(useClient().botTemplates.state, (state) =>
    version === undefined ? undefined : shareOf(state, shareId).versions.get(version),
  );
}

/** The template as it was opened, with its version's content and whatever has happened to its share since. */
export function useBotTemplateVersion(opened: BotTemplate): BotTemplate {
  const fetched = readyValue(useVersionRead(opened));
  const latest = useStoreSelector(useClient().botTemplates.state, (state) =>
    bestCopyOf(state, opened.shareId),
  );
  return useMemo(() => {
    const merged = fetched ? mergeOpenedAndFetchedTemplate({ opened, fetched }) : opened;
    const told = fetched ? mergeShareFacts(merged, fetched) : merged;
    return latest ? mergeShareFacts(told, latest) : told;
  }, [opened, fetched, latest]);
}

/** Reads the version, and again if the store has forgotten it. After a failure, only the next mount tries again. */
export function usePrefetchTemplateVersion(shareId: string, version: number | undefined): void {
  const { botTemplates } = useClient();
  const isKnown = useStoreSelector(botTemplates.state, ({ shares }) => shares.has(shareId));
  useEffect(() => {
    if (version !== undefined) reportOutcome(TEMPLATES_AREA, botTemplates.prefetchVersion(shareId, version));
  }, [botTemplates, shareId, version, isKnown]);
}

export const useIsTemplateDeleted = (shareId: string): boolean =>
  useStoreSelector(useClient().botTemplates.state, (state) => shareOf(state, shareId).deleted !== null);

export function useTemplateOfAgent(agentId: string): ReadState<BotTemplate | null> {
  const { botTemplates } = useClient();
  const read = useStoreSelector(botTemplates.state, ({ sourceAgents }) => sourceAgents.get(agentId));
  const isUnread = read === undefined;
  useEffect(
    () => reportOutcome(TEMPLATES_AREA, botTemplates.loadTemplateForSourceAgent(agentId)),
    [botTemplates, agentId, isUnread],
  );
  return read ?? { status: 'loading' };
}

/** Null until it is known. */
export function useTemplateExportPolicy(): TemplateExportPolicy | null {
  const { botTemplates } = useClient();
  useEffect(() => botTemplates.loadExportPolicy(), [botTemplates]);
  return useStore(botTemplates.exportPolicy);
}

export function useBotTemplateImport(shareId: string) {
  const { botTemplateImports: imports } = useClient();
  useEffect(() => imports.watch(shareId), [imports, shareId]);
  const read = useStore(imports.stateFor(shareId));
  const attempt = useStoreSelector(imports.attempts, (attempts) => attempts.get(shareId));
  return {
    read,
    attempt,
    refresh: () => imports.retry(shareId),
    clearAttempt: useCallback(() => imports.clearAttempt(shareId), [imports, shareId]),
  };
}
