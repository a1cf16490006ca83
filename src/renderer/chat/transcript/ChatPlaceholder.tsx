import './chatScreen.css';
import { TranscriptLoading } from './states/TranscriptPlaceholder.tsx';

/** In the place of a conversation before it is known which one it will be. */
export const ChatPlaceholder = () => (
  <main className="tamb-chat">
    <span />
    <div className="tamb-chat__placeholder">
      <TranscriptLoading />
    </div>
  </main>
);
