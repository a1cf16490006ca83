import { createContext } from 'react';

/** The element that the frames below scroll in. Null for the window. */
export const FrameViewportContext = createContext<Element | null>(null);
