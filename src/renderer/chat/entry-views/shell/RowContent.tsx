import type { ReactNode } from 'react';
import { RowTime } from './rowTimes.tsx';

export interface RowContentProps {
  role?: 'user' | null;
  /** The user's message, but without a bubble. */
  isBare?: boolean;
  timestampMs?: number | null;
  timestampId?: string;
  children: ReactNode;
}

/** The box of a message or card. Its time is for assistive technology; people see it in the toolbar. */
export const RowContent = ({ role, isBare, timestampMs, timestampId, children }: RowContentProps) => (
  <>
    <div className="tamb-row-content" data-role={role ?? undefined} data-bare={isBare || undefined}>
      {children}
    </div>
    {typeof timestampMs === 'number' && <RowTime timestampMs={timestampMs} id={timestampId} />}
  </>
);
