import type { ReactNode, Ref } from 'react';
import './chatInputDock.css';

export interface ChatInputDockProps {
  inputDockRef: Ref<HTMLElement>;
  /** The dock gives way, and keeps what the composer holds. */
  isReadOnlyExchange?: boolean;
  children: ReactNode;
}

export const ChatInputDock = ({ inputDockRef, isReadOnlyExchange = false, children }: ChatInputDockProps) => (
  <footer ref={inputDockRef} className="tamb-chat-input-dock" inert={isReadOnlyExchange}>
    <div className="tamb-input-area">{children}</div>
  </footer>
);
