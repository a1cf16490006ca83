import type { ReactNode } from 'react';
import './shellRoot.css';

/** The frame of the main window: the list of Bots, and beside it what was chosen there. */
export const ShellRoot = ({ sidebar, children }: { sidebar: ReactNode; children: ReactNode }) => (
  <div className="tamb-shell">
    {sidebar}
    {children}
  </div>
);
