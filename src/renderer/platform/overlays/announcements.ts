import { useEffect } from 'react';
import { createCell } from '../../../foundation/resources/cell.ts';

/** Polite messages wait until the screen reader has finished; assertive ones interrupt it. */
export type AnnouncementChannel = 'polite' | 'assertive';

export interface Announcement {
  message: string;
  /** Rises with each announcement, so that a repeated message is read again. */
  tick: number;
}

const silence: Announcement = { message: '', tick: 0 };

export const announcements = createCell<Readonly<Record<AnnouncementChannel, Announcement>>>(
  { polite: silence, assertive: silence },
  { name: 'announcements' },
);

/** Has a screen reader read the message. The returned function withdraws it, unless another has followed. */
export function announce(message: string, channel: AnnouncementChannel = 'polite'): () => void {
  const tick = announcements.get()[channel].tick + 1;
  announcements.update((all) => ({ ...all, [channel]: { message, tick } }));
  return () =>
    announcements.update((all) =>
      all[channel].tick === tick ? { ...all, [channel]: { message: '', tick } } : all,
    );
}

/**
 * Screen readers follow a live region only from the moment it appears. So a message from before is announced again, and
 * none stays for the next time.
 */
export function connectAnnouncer(): () => void {
  const forEachMessage = (change: (announcement: Announcement) => Announcement) =>
    announcements.update((all) => ({ polite: change(all.polite), assertive: change(all.assertive) }));
  forEachMessage(({ message, tick }) => ({ message, tick: message ? tick + 1 : tick }));
  return () => forEachMessage(({ tick }) => ({ message: '', tick }));
}

/** Announces what a view is busy with, for as long as it shows it. */
export function useStatusText(text: string | null | undefined): void {
  useEffect(() => (text ? announce(text) : undefined), [text]);
}
