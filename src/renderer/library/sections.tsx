import { type ReactNode, useId, useMemo } from 'react';
import { type ReadView, shownValueOf } from '../client/reads/readView.tsx';
import { InfoPaneEmptyCopy } from '../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../platform/app-kit/info-pane/sections.tsx';
import { ShowMoreList } from '../platform/app-kit/info-pane/ShowMoreList.tsx';
import { KitSpinner } from '../platform/app-kit/status/activity.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { type LibraryItem, mergeLibraryItems } from './items.ts';
import { LibraryContext, useLibraryScope } from './libraryContext.ts';
import { text } from './messages.ts';
import { LibraryItemRow } from './rows/LibraryItemRow.tsx';
import type { LibraryStoreFile } from './storeFiles.ts';

const ROWS = 5;

/** Five rows at a time. */
const Rows = ({ headingId, items }: { headingId: string; items: readonly LibraryItem[] }) => (
  <ShowMoreList
    headingId={headingId}
    pageSize={ROWS}
    items={items}
    renderRow={(item) => <LibraryItemRow key={item.key} item={item} />}
  />
);

export interface LibraryGroup {
  key: 'pinned' | 'personal' | 'today' | 'week' | 'older' | 'teamPages' | 'pages';
  items: readonly LibraryItem[];
  emptyCopy?: string;
  /** Stands after the rows. */
  status?: ReactNode;
}

export function LibraryGroupSection({ group }: { group: LibraryGroup }) {
  const say = useTranslate();
  const headingId = useId();
  const { items, emptyCopy, status } = group;
  return (
    <InfoPaneSection heading={say(text[group.key])} headingId={headingId}>
      {items.length > 0 && <Rows headingId={headingId} items={items} />}
      {items.length === 0 && !status && emptyCopy && <InfoPaneEmptyCopy>{emptyCopy}</InfoPaneEmptyCopy>}
      {status}
    </InfoPaneSection>
  );
}

export function LibraryPagesLoadingRow() {
  const say = useTranslate();
  return (
    <InfoPaneCardList>
      <li className="tamb-library__loading" role="status">
        <KitSpinner size={14} />
        {say(text.loadingPages)}
      </li>
    </InfoPaneCardList>
  );
}

const filesOf = (storeFiles: readonly LibraryStoreFile[]) =>
  mergeLibraryItems({ pages: [], media: [], storeFiles });

/** The files that the Bot has posted, and those of its store. They can be pinned only in the list of all items. */
export function LibraryBotFilesSection(props: {
  posted: readonly LibraryItem[];
  isSettled: boolean;
  files: ReadView<LibraryStoreFile[]> | null;
}) {
  const { posted, isSettled, files } = props;
  const say = useTranslate();
  const headingId = useId();
  const scope = useLibraryScope();
  const withoutPins = useMemo(() => ({ ...scope, pinOf: () => null }), [scope]);
  const items = [...filesOf((files && shownValueOf(files)) ?? []), ...posted];
  const emptyCopy = items.length === 0 && (
    <InfoPaneEmptyCopy>{say(isSettled ? text.noFiles : text.loading)}</InfoPaneEmptyCopy>
  );
  return (
    <InfoPaneSection heading={say(text.botFiles)} headingId={headingId}>
      <LibraryContext value={withoutPins}>
        {items.length > 0 && <Rows headingId={headingId} items={items} />}
      </LibraryContext>
      {/* A failed read shows its own message. */}
      {files
        ? files.row({ value: () => emptyCopy, empty: emptyCopy, unavailable: emptyCopy, loading: emptyCopy })
        : emptyCopy}
    </InfoPaneSection>
  );
}

/** The files that all users of a team's Bot see. */
export function LibrarySharedFilesSection({ files }: { files: ReadView<LibraryStoreFile[]> }) {
  const say = useTranslate();
  const headingId = useId();
  const note = (words: string) => <InfoPaneEmptyCopy>{words}</InfoPaneEmptyCopy>;
  return (
    <InfoPaneSection heading={say(text.sharedFiles)} headingId={headingId}>
      {files.panel({
        loading: note(say(text.loading)),
        empty: note(say(text.noFiles)),
        value: (stored) =>
          stored.length > 0 ? (
            <Rows headingId={headingId} items={filesOf(stored)} />
          ) : (
            note(say(text.noFiles))
          ),
      })}
    </InfoPaneSection>
  );
}
