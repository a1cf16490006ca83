import { createContext } from 'react';
import type { CloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';

/** For galleries: runs as they are to be shown, by their ids, in place of what would be read. */
export const PresetRunInfosContext = createContext<ReadonlyMap<
  string,
  { info: CloudAgentInfo | null; isPending: boolean }
> | null>(null);
