import { number, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';

/** The private network that the user's box reaches by name. */
export const tailnetChoice = rpcVariants('kind', {
  personal: { accountKey: rpcOptional(text) },
  team: { teamId: number, magicDnsSuffix: rpcOptional(text) },
});
export type TailnetChoice = Checked<typeof tailnetChoice>;

/** What a team lets its members' boxes reach. */
export interface TeamTailnet {
  teamId?: number;
  teamName?: string;
  /** Whether the team may have a tailnet at all. */
  available: boolean;
  enabled: boolean;
  canManage: boolean;
  magicDnsSuffix?: string;
  magicDnsSuffixes?: string[];
  /** By their suffixes. */
  tailnetNames?: Record<string, string>;
  multipleAvailable?: boolean;
  memberDeviceCount?: number;
}

export interface TeamTailnets {
  teams: TeamTailnet[];
  active?: { choice: TailnetChoice; chosen: boolean };
}

/** One step of finding a team's tailnet. */
export type TailnetDiscovery =
  | { kind: 'found'; magicDnsSuffix: string; tailnetName?: string }
  | { kind: 'failed'; reason: string }
  /** Somebody who manages the tailnet has to sign in there. */
  | { kind: 'sign_in'; signInUrl: string }
  | { kind: 'waiting' };
