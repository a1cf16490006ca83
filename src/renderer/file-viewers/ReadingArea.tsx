import { type ReactNode, useRef } from 'react';
import { copySelectedFile } from '../chat/copy/copySelection.ts';
import './fileFrame.css';
import { wholeTextMark } from '../platform/behaviours/selectWholeText.ts';
import { useReadingFocus } from '../platform/behaviours/useReadingFocus.ts';

/** Scrolls a text, starting at the side where the text begins. */
export function ReadingArea({ children }: { children: ReactNode }) {
  const area = useRef<HTMLDivElement>(null);
  useReadingFocus(area);
  return (
    <div
      ref={area}
      {...wholeTextMark}
      className="tamb-file-scroller"
      dir="auto"
      tabIndex={0}
      onCopy={copySelectedFile}
    >
      {children}
    </div>
  );
}
