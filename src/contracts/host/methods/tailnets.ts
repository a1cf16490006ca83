import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { number, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray } from '../../../foundation/validate/rpcValidator.ts';
import { type TailnetDiscovery, type TeamTailnets, tailnetChoice } from '../tailnets.ts';

const teamId = number;

export const tailnetMethods = {
  getTeamTailnets: rpcMethod<TeamTailnets>().noArgs,
  setActiveTailnet: rpcMethod().args({ choice: tailnetChoice }),
  /** Takes the place of all that the team had. None turns the team's tailnet off. */
  setTeamTailnets: rpcMethod().args({ teamId, magicDnsSuffixes: rpcArray(text) }),
  /** To be asked again until it is found, or has failed. */
  discoverTeamTailnet: rpcMethod<TailnetDiscovery>().args({ teamId }),
};
