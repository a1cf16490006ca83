import './chatScreen.css';
import { TranscriptLoading } from './states/TranscriptPlaceholder.tsx';

/** Stands in for a conversation until it is known which one it will be. */
export const ChatPlaceholder = () => (
  <main className="tamb-chat">
    <span />
    <div className="tamb-chat__placeholder">
      <TranscriptLoading />
    </div>
  </main>
);
