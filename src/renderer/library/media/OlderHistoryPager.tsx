import { useCallback, useState } from 'react';
import { reportOutcome } from '../../platform/errorReports.ts';
import { InfoPaneShowMoreButton } from '../../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text } from '../messages.ts';
import { createOlderHistoryPager, type OlderPages } from './olderHistory.ts';

/** Stands at the end of a list that a conversation fills. Mount it anew for another conversation. */
export function OlderHistoryPager({ pages }: { pages: OlderPages }) {
  const say = useTranslate();
  const [pager] = useState(() => createOlderHistoryPager(pages));
  const isPaused = useStore(pager.isPaused);
  const watch = useCallback(
    (sentinel: HTMLDivElement) => {
      const observer = new IntersectionObserver((reports) =>
        pager.noteInView(reports.at(-1)?.isIntersecting === true),
      );
      observer.observe(sentinel);
      return () => {
        observer.disconnect();
        pager.stop();
      };
    },
    [pager],
  );
  return (
    <div className="tamb-library__older">
      <div ref={watch} className="tamb-library__end" aria-hidden />
      {isPaused && (
        <InfoPaneShowMoreButton onClick={() => reportOutcome('library-media', pager.pullMore())}>
          {say(text.loadOlder)}
        </InfoPaneShowMoreButton>
      )}
    </div>
  );
}
