import { KitFindBar } from '../../platform/app-kit/fields/KitFindBar.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { CanvasFind } from './canvasFind.ts';
import { text } from './messages.ts';
import './canvasPage.css';

export function CanvasFindBar({ find }: { find: CanvasFind }) {
  const say = useTranslate();
  const { isOpen, query, result, focusNonce } = useStore(find.state);
  if (!isOpen) return null;
  return (
    <div className="tamb-canvas-find">
      <KitFindBar
        label={say(text.findInPage)}
        query={query}
        matchCount={result?.total ?? 0}
        currentOrdinal={result && result.total > 0 ? result.current + 1 : 0}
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
