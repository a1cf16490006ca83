import type { ReactNode } from 'react';
import './messageInputFrame.css';

/** The frame around what is being written. A press beside the text leads into it. */
export const MessageInputFrame = ({ children, actions }: { children: ReactNode; actions: ReactNode }) => (
  <label className="tamb-kit-message-input-frame">
    {children}
    <span className="tamb-composer__bar">{actions}</span>
  </label>
);
