import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { ProgressRingGlyph } from '../../platform/ui-kit/ProgressRing.tsx';
import { messages } from './messages.ts';
import './startingPage.css';

/** Stands in the window until the host answers. */
export function StartingPage() {
  const translate = useTranslate();
  return (
    <main className="tamb-starting">
      <p role="status" className="tamb-starting__status">
        <ProgressRingGlyph indeterminate size={16} />
        {translate(messages.starting)}
      </p>
    </main>
  );
}
