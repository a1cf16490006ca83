import { createContext, useContext, useState } from 'react';

/** Whether labels may still grow: nobody sees the text yet. */
export const LiveLabelContext = createContext(false);

/** A part of a label that is read later. Once the text is in sight it stays as it is, or the reader's lines would move. */
export function useSteadyLabel<Part>(latest: Part): Part {
  const isLive = useContext(LiveLabelContext);
  const [shown, show] = useState(() => latest);
  if (isLive && shown !== latest) show(() => latest);
  return isLive ? latest : shown;
}
