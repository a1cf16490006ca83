import { comparePages, type LibraryPage, type PageResolution } from '../../../contracts/host/library.ts';
import type { PageReference } from '../../../contracts/host/pages.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';

/** What is known of a page that something refers to. */
export type PageLookup =
  | { status: 'found'; page: LibraryPage; refreshFailure?: ClientFailure }
  | { status: 'resolving' }
  | { status: 'failed'; failure: ClientFailure }
  /** `isGone`: deleted. Otherwise it isn't this account's to see. */
  | { status: 'absent'; isGone: boolean; refreshFailure?: ClientFailure };

export type PageLookups = ReadonlyMap<string, PageLookup>;

export type SinglePage = { status: 'found'; page: LibraryPage } | { status: 'gone' };

export type NamedPage = PageReference | LibraryPage;

/** The same for all that name one page. */
export const samePageKey = (page: NamedPage): string =>
  page.kind === 'document' ? `document:${page.storeId}/${page.documentId}` : `canvas:${page.canvasId}`;

export const lookupKeyOf = (ref: NamedPage): string =>
  ref.kind === 'canvas' ? `canvas:${ref.storeId}/${ref.canvasId}` : samePageKey(ref);

const absentRead: ReadState<never> = { status: 'empty' };
const loadingRead: ReadState<never> = { status: 'loading' };

/** One read of all pages that are referred to. A page that one reference finds isn't missed by another. */
export function combinePageLookups(
  lookups: PageLookups,
  refs: readonly PageReference[],
): ReadState<readonly LibraryPage[]> {
  const pages = new Map<string, LibraryPage>();
  const failures = new Map<string, ClientFailure>();
  let refreshFailure: ClientFailure | undefined;
  let isPending = false;
  for (const ref of refs) {
    const lookup = lookups.get(lookupKeyOf(ref));
    if (lookup?.status === 'found') pages.set(samePageKey(lookup.page), lookup.page);
    if (lookup?.status === 'found' || lookup?.status === 'absent') refreshFailure ??= lookup.refreshFailure;
    else if (lookup?.status === 'failed') {
      const key = samePageKey(ref);
      if (!failures.has(key)) failures.set(key, lookup.failure);
    } else isPending = true;
  }
  const value = [...pages.values()].sort(comparePages);
  const previous = value.length > 0 && { previous: value };
  if (isPending) return { status: 'loading', ...previous };
  const missed = [...failures].find(([key]) => !pages.has(key))?.[1];
  const failure = missed ?? refreshFailure;
  if (failure) return { status: 'failed', failure, ...previous };
  return value.length > 0 ? { status: 'ready', value } : { status: 'empty' };
}

export function readPageLookup(lookups: PageLookups, ref: PageReference | null): ReadState<SinglePage> {
  if (!ref) return absentRead;
  const lookup = lookups.get(lookupKeyOf(ref));
  switch (lookup?.status) {
    case 'found': {
      const value = { status: 'found', page: lookup.page } as const;
      const { refreshFailure: failure } = lookup;
      return failure ? { status: 'failed', failure, previous: value } : { status: 'ready', value };
    }
    case 'absent': {
      const { refreshFailure: failure } = lookup;
      return failure ? { status: 'failed', failure, previous: { status: 'gone' } } : absentRead;
    }
    case 'failed':
      return lookup;
    default:
      return loadingRead;
  }
}

export type PageLookupResult =
  Exclude<PageResolution, { status: 'failed' }> | { status: 'failed'; failure: ClientFailure };

/** A failure keeps what was known before. `keepsVisibility`: the user has changed it since the lookup began. */
export function applyPageLookupResult(
  result: PageLookupResult,
  previous: PageLookup | undefined,
  { keepsVisibility, title }: { keepsVisibility: boolean; title: string | undefined },
): PageLookup {
  switch (result.status) {
    case 'found': {
      const { page } = result;
      const known = keepsVisibility && previous?.status === 'found' ? previous.page : page;
      return { status: 'found', page: { ...page, visibility: known.visibility, title: title ?? page.title } };
    }
    case 'absent':
      return { status: 'absent', isGone: result.isGone };
    case 'failed': {
      const { failure } = result;
      const isKnown = previous?.status === 'found' || previous?.status === 'absent';
      return isKnown ? { ...previous, refreshFailure: failure } : { status: 'failed', failure };
    }
  }
}
