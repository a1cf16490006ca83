import type { RefObject } from 'react';
import { KitFindBar } from '../../platform/app-kit/fields/KitFindBar.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text } from '../messages.ts';
import type { FileSearch } from './fileSearch.ts';
import { useFindKey } from './useFindKey.ts';

/** The search bar over a file. It also listens for the key that opens it. */
export function FileFindOverlay({ find, frame }: { find: FileSearch; frame: RefObject<Element | null> }) {
  const say = useTranslate();
  const { isOpen, query, current, total, focusNonce } = useStore(find.state);
  useFindKey(() => (find.isReady.get() ? frame.current : null), find.open);
  if (!isOpen) return null;
  return (
    <div className="tamb-file-find">
      <KitFindBar
        label={say(text.findInFile)}
        query={query}
        matchCount={total}
        currentOrdinal={total > 0 ? current + 1 : 0}
        focusNonce={focusNonce}
        isFromEnd={false}
        onQueryChange={find.setQuery}
        onStepNext={() => find.step(1)}
        onStepPrev={() => find.step(-1)}
        onClose={find.close}
      />
    </div>
  );
}
