import type { ReactNode, Ref } from 'react';
import './chatInputDock.css';

export interface ChatInputDockProps {
  inputDockRef: Ref<HTMLElement>;
  /** Makes the dock inert. The composer keeps what it holds. */
  isReadOnlyExchange?: boolean;
  children: ReactNode;
}

export const ChatInputDock = ({ inputDockRef, isReadOnlyExchange = false, children }: ChatInputDockProps) => (
  <footer ref={inputDockRef} className="tamb-chat-input-dock" inert={isReadOnlyExchange}>
    <div className="tamb-input-area">{children}</div>
  </footer>
);
