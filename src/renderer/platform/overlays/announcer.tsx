import { type ElementType, type ReactNode, useEffect } from 'react';
import { useStore } from '../stores/useStoreSelector.ts';
import { announcements, connectAnnouncer } from './announcements.ts';
import './announcer.css';

/** For screen readers only. */
export function KitVisuallyHidden({
  children,
  as: Element = 'span',
}: {
  children?: ReactNode;
  as?: ElementType;
}) {
  return <Element className="tamb-kit-visually-hidden">{children}</Element>;
}

/** Reads out what `announce` is given. Each window has one. */
export function KitAnnouncer() {
  const { polite, assertive } = useStore(announcements);
  useEffect(connectAnnouncer, []);
  // Dialogs hide all that lies behind them from screen readers, but for what has `aria-live`.
  return (
    <>
      <div
        role="status"
        aria-live="polite"
        aria-atomic="true"
        className="tamb-announce-polite tamb-kit-visually-hidden"
      >
        <span key={polite.tick}>{polite.message}</span>
      </div>
      <div
        role="alert"
        aria-live="assertive"
        aria-atomic="true"
        className="tamb-announce-assertive tamb-kit-visually-hidden"
      >
        <span key={assertive.tick}>{assertive.message}</span>
      </div>
    </>
  );
}
