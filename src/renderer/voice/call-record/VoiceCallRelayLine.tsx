import type { ReactNode } from 'react';

/** One line of a call's record. `isMeta`: it was done, and not said. */
export const VoiceCallRelayLine = ({
  at,
  speaker,
  isMeta = false,
  children,
}: {
  at: string;
  speaker?: 'user' | 'assistant';
  isMeta?: boolean;
  children: ReactNode;
}) => (
  <li data-speaker={speaker} data-meta={isMeta || undefined}>
    <time>{at}</time>
    <p dir="auto">{children}</p>
  </li>
);
