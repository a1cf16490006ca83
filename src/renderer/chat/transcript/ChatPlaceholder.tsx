import { TranscriptLoading } from './TranscriptPlaceholder.tsx';

/** In the place of a conversation before it is known which one it will be. */
export const ChatPlaceholder = () => (
  <main className="tamb-chat">
    <span />
    <div className="tamb-transcript">
      <div className="tamb-transcript__column">
        <TranscriptLoading />
      </div>
    </div>
  </main>
);
