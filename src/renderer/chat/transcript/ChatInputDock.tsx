import type { ReactNode } from 'react';
import './chatInputDock.css';

/** Under the conversation: the composer, and above it what the user has to know before writing on. */
export const ChatInputDock = ({ children }: { children: ReactNode }) => (
  <footer className="tamb-chat-input-dock">
    <div className="tamb-input-area">{children}</div>
  </footer>
);
