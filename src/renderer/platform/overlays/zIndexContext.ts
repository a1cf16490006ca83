import { createContext } from 'react';
import { createZIndexLevels } from './zIndexLevels.ts';

/** Everything in a window shares its levels, unless a part of the page has its own. */
export const ZIndexContext = createContext(createZIndexLevels());
