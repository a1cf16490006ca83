import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { ProgressRingGlyph } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { FullWindowCover } from '../layout/WindowChrome.tsx';
import { PaletteTypeAhead } from '../palette/PaletteTypeAhead.tsx';
import { text } from './messages.ts';
import './startingPage.css';

export function StartingStatus() {
  const say = useTranslate();
  return (
    <main className="tamb-starting">
      <p role="status" className="tamb-starting__status">
        <ProgressRingGlyph indeterminate size={16} />
        {say(text.starting)}
      </p>
      <PaletteTypeAhead />
    </main>
  );
}

/** Stands in the window until it is known what to show. */
export const StartingPage = () => (
  <>
    <FullWindowCover />
    <StartingStatus />
  </>
);
