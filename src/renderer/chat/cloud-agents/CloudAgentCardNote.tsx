import type { ReactNode } from 'react';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './cloudAgentCardNote.css';

/** `reason` says for tests and styles what the note is about. */
export const CloudAgentCardNote = ({ reason, children }: { reason: string; children: ReactNode }) => (
  <p className="tamb-agent-note" role="note" data-reason={reason}>
    <Icon name="warning" size="sm" aria-hidden />
    <span>{children}</span>
  </p>
);
