import { useEffect } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { KitFindBar } from '../../platform/app-kit/fields/KitFindBar.tsx';
import { isCommandKey } from '../../platform/input/commandKey.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text } from '../messages.ts';
import type { FileFind } from './fileFind.ts';

/** The bar over a file whose text is searched. It listens for the keys that ask for it. */
export function FileFindOverlay({ find }: { find: FileFind }) {
  const say = useTranslate();
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const { isOpen, query, current, total, focusNonce } = useStore(find.state);
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.defaultPrevented || !find.isReady.get() || !isCommandKey(event, 'f', { isMac })) return;
      event.preventDefault();
      find.open();
    };
    document.addEventListener('keydown', onKeyDown, { capture: true });
    return () => document.removeEventListener('keydown', onKeyDown, { capture: true });
  }, [find, isMac]);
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
