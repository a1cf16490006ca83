import { type ReactNode, useRef } from 'react';
import './fileFrame.css';
import { useReadingFocus } from './useReadingFocus.ts';

/** Scrolls a text. */
export function ReadingArea({ children }: { children: ReactNode }) {
  const area = useRef<HTMLDivElement>(null);
  useReadingFocus(area);
  return (
    <div ref={area} className="tamb-file-scroller" tabIndex={0}>
      {children}
    </div>
  );
}
