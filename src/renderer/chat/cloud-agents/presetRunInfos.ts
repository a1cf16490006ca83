import { createContext } from 'react';
import type { CloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';

/** For galleries: the runs to show, by their ids, in place of those that would be read. */
export const PresetRunInfosContext = createContext<ReadonlyMap<
  string,
  { info: CloudAgentInfo | null; isPending: boolean }
> | null>(null);
