import { useEffect, useState } from 'react';
import type { AccessCandidates } from '../../../../contracts/host/botAccess.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { photoLookupOf, resolveDirectoryPhotos } from '../../../client/team/directoryPhotos.ts';
import { useClient } from '../../../client/useClient.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import type { PeoplePaging } from './candidates.ts';

const TYPING_PAUSE_MS = 200;

/** A new object for each read, also for another try of the same page. */
interface PageRequest {
  query: string;
  peopleCursor: string;
}

/**
 * The candidates that the server finds for a query, a page at a time. The last query's pages stay until the next query
 * has one.
 */
export function useAccessSearch(
  serverId: string | null,
  query: string,
): { pages: readonly AccessCandidates[]; paging: PeoplePaging | undefined } {
  const { desktop, clock } = useClient();
  const [request, setRequest] = useState<PageRequest>({ query, peopleCursor: '' });
  if (request.query !== query) setRequest({ query, peopleCursor: '' });
  const [pages, setPages] = useState<readonly AccessCandidates[]>([]);
  const [answered, setAnswered] = useState<{ request: PageRequest; hasFailed: boolean } | null>(null);

  useEffect(() => {
    if (serverId === null) return;
    let isWanted = true;
    const read = async () => {
      const search = { ...request, showsBotTeamFirst: true };
      const access = await desktop.getOrvoBotAgentAccess({ serverId, search }).catch((error: unknown) => {
        captureError(error, { area: 'bot-sharing', level: 'warning' });
        return null;
      });
      if (!isWanted) return;
      const page = access && resolveDirectoryPhotos(access, photoLookupOf(desktop)).candidates;
      if (page) setPages((known) => (request.peopleCursor ? [...known, page] : [page]));
      setAnswered({ request, hasFailed: !page });
    };
    const delayMs = request.query && !request.peopleCursor ? TYPING_PAUSE_MS : 0;
    const pause = createDelayPolicy({ name: 'share-search', delayMs, clock }).arm(() => void read());
    return () => {
      isWanted = false;
      pause.dispose();
    };
  }, [desktop, clock, serverId, request]);

  if (serverId === null) return { pages, paging: undefined };
  if (answered?.request !== request) return { pages, paging: { status: 'loading', loadMore() {} } };
  if (answered.hasFailed)
    return { pages, paging: { status: 'failed', loadMore: () => setRequest({ ...request }) } };
  const peopleCursor = pages.at(-1)?.nextPeopleCursor;
  return {
    pages,
    paging: peopleCursor
      ? { status: 'has-more', loadMore: () => setRequest({ query, peopleCursor }) }
      : undefined,
  };
}
