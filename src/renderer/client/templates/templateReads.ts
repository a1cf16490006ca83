import { mergeTemplateVisibility } from '../../../foundation/model/bots/mergeBotTemplates.ts';
import type { BotTemplate } from '../../../foundation/model/bots/botTemplate.ts';
import type { Cell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import {
  bestCopyOf,
  ready,
  readyValue,
  shareOf,
  type TemplateState,
  templateOfAgent,
  withEntry,
  withFetchedSource,
  withShare,
  withSource,
} from './templateState.ts';

export const TEMPLATES_AREA = 'bot-templates';

/** One read at a time for each key. One that was dropped meanwhile stores nothing. */
function createFlights() {
  const flights = new Map<string, Promise<void>>();
  return {
    run<T>(
      key: string,
      read: () => Promise<T>,
      onValue: (value: T) => void,
      onError: (error: unknown) => void,
    ) {
      const known = flights.get(key);
      if (known) return known;
      const land = () => flights.get(key) === flight && flights.delete(key);
      const flight: Promise<void> = read().then(
        (value) => (land() ? onValue(value) : undefined),
        (error: unknown) => (land() ? onError(error) : undefined),
      );
      flights.set(key, flight);
      return flight;
    },
    drop: (key: string) => void flights.delete(key),
    dropAll: () => flights.clear(),
  };
}

export type TemplateReads = ReturnType<typeof createTemplateReads>;

export function createTemplateReads(
  source: Pick<CoordinatorSource, 'getBotTemplateForSourceAgent' | 'getBotTemplateVersion'>,
  state: Cell<TemplateState>,
) {
  const sourceFlights = createFlights();
  const versionFlights = createFlights();

  const loadTemplateForSourceAgent = (agentId: string) =>
    sourceFlights.run(
      agentId,
      () => {
        if (!state.get().sourceAgents.has(agentId))
          state.update((old) => withSource(old, agentId, { status: 'loading' }));
        return source.getBotTemplateForSourceAgent({ sourceAgentId: agentId });
      },
      (fetched) => state.update((old) => withFetchedSource(old, agentId, fetched)),
      (error) => {
        if (!(error instanceof ClientError)) throw error;
        captureError(error, { area: TEMPLATES_AREA, level: 'warning' });
        if (templateOfAgent(state.get(), agentId)?.published) return;
        state.update((old) => withSource(old, agentId, { status: 'failed', failure: error.failure }));
      },
    );

  function prefetchVersion(shareId: string, version: number): Promise<void> {
    const held = () => readyValue(shareOf(state.get(), shareId).versions.get(version));
    const store = (read: ReadState<BotTemplate> | undefined) =>
      state.update((old) =>
        withShare(old, shareId, { versions: withEntry(shareOf(old, shareId).versions, version, read) }),
      );
    if (held()) return Promise.resolve();
    return versionFlights.run(
      `${shareId}/${version}`,
      () => {
        store({ status: 'loading' });
        return source.getBotTemplateVersion({ shareId, version });
      },
      (incoming) =>
        store(
          ready(mergeTemplateVisibility({ current: held() ?? bestCopyOf(state.get(), shareId), incoming })),
        ),
      (error) => {
        store(error instanceof ClientError ? { status: 'failed', failure: error.failure } : undefined);
        if (!(error instanceof ClientError)) throw error;
      },
    );
  }

  return {
    loadTemplateForSourceAgent,
    prefetchVersion,
    dropSourceRead: sourceFlights.drop,
    dropAll() {
      sourceFlights.dropAll();
      versionFlights.dropAll();
    },
  };
}
