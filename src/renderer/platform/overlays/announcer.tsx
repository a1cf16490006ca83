import { type ElementType, type ReactNode, useEffect, useState } from 'react';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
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

/** Long enough for any screen reader to take it in. */
const HEARD_AFTER_MS = 10_000;

/**
 * Dialogs hide everything behind them from screen readers, except what has `aria-live`. So a message is removed once it
 * has been read out, or a Bot's last reply could still be found there.
 */
function LiveRegion({ role, channel, message, tick }: LiveRegionProps) {
  const [heardTick, noteHeard] = useState(0);
  useEffect(() => {
    const timer = createDelayPolicy({ name: 'announcement-heard', delayMs: HEARD_AFTER_MS }).arm(() =>
      noteHeard(tick),
    );
    return () => timer.dispose();
  }, [tick]);
  return (
    <div
      role={role}
      aria-live={channel}
      aria-atomic="true"
      className={`tamb-announce-${channel} tamb-kit-visually-hidden`}
    >
      <span key={tick}>{heardTick === tick ? '' : message}</span>
    </div>
  );
}
