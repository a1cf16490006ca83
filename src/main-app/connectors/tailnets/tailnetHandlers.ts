import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { AccountConnectors } from '../accountConnectors.ts';
import {
  chooseActiveTailnet,
  discoverTeamTailnet,
  readTeamTailnets,
  setTeamTailnets,
} from './teamTailnets.ts';

/** The private networks of the user and of their teams. */
export const tailnetHandlers = (getConnectors: () => AccountConnectors): Partial<MainEdgeHandlers> => ({
  async getTeamTailnets() {
    const { access, account } = getConnectors();
    const tailnets = await readTeamTailnets({ access });
    account.requireHere();
    return tailnets;
  },
  setActiveTailnet: ({ choice }) => chooseActiveTailnet(choice, getConnectors()),
  setTeamTailnets: (change) => setTeamTailnets(change, getConnectors()),
  discoverTeamTailnet: ({ teamId }) => discoverTeamTailnet(teamId, getConnectors()),
});
