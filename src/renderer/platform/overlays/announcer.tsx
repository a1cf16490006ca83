import { type ElementType, type ReactNode, useEffect } from 'react';
import { useStore } from '../stores/useStoreSelector.ts';
import {
  type Announcement,
  type AnnouncementChannel,
  announcements,
  connectAnnouncer,
} from './announcements.ts';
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
  return (
    <>
      <LiveRegion role="status" channel="polite" {...polite} />
      <LiveRegion role="alert" channel="assertive" {...assertive} />
    </>
  );
}

interface LiveRegionProps extends Announcement {
  role: 'status' | 'alert';
  channel: AnnouncementChannel;
}

/** Dialogs hide all that lies behind them from screen readers, but for what has `aria-live`. */
const LiveRegion = ({ role, channel, message, tick }: LiveRegionProps) => (
  <div
    role={role}
    aria-live={channel}
    aria-atomic="true"
    className={`tamb-announce-${channel} tamb-kit-visually-hidden`}
  >
    <span key={tick}>{message}</span>
  </div>
);
