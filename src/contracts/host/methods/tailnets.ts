import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { number, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray } from '../../../foundation/validate/rpcValidator.ts';
import { type TailnetDiscovery, type TeamTailnets, tailnetChoice } from '../tailnets.ts';

const teamId = number;

export const tailnetMethods = {
  getTeamTailnets: rpcMethod<TeamTailnets>().noArgs,
  setActiveTailnet: rpcMethod().args({ choice: tailnetChoice }),
  /** Replaces all suffixes that the team had. An empty list turns its tailnet off. */
  setTeamTailnets: rpcMethod().args({ teamId, magicDnsSuffixes: rpcArray(text) }),
  /** Has to be called again until the tailnet is found, or the search has failed. */
  discoverTeamTailnet: rpcMethod<TailnetDiscovery>().args({ teamId }),
};
