import { createContext } from 'react';

/** What the frames below scroll in. Without it, the window. */
export const FrameViewportContext = createContext<Element | null>(null);
