import { createContext, type ReactNode, useCallback, useState } from 'react';
import { pendingSidebarChange } from './sidebarTransition.ts';

/** Reports the width beside the sidebar, as it will be once the sidebar has stopped moving. */
function ContentWidthSensor({ onWidthChange }: { onWidthChange: (width: number) => void }) {
  const watch = useCallback(
    (sensor: HTMLDivElement | null) => {
      if (!sensor) return;
      const measure = () =>
        onWidthChange(Math.round(sensor.getBoundingClientRect().width - pendingSidebarChange()));
      const observer = new ResizeObserver(measure);
      observer.observe(sensor);
      measure();
      return () => observer.disconnect();
    },
    [onWidthChange],
  );
  return <div ref={watch} className="tamb-shell__width-sensor" aria-hidden />;
}

/** The width beside the sidebar. Null until it has been measured. */
export const ContentWidthContext = createContext<number | null>(null);

export function MeasuredContent({ children }: { children: ReactNode }) {
  const [width, setWidth] = useState<number | null>(null);
  return (
    <ContentWidthContext value={width}>
      <ContentWidthSensor onWidthChange={setWidth} />
      {children}
    </ContentWidthContext>
  );
}
