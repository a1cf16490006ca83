import type { SetupSlot } from '../../card-formats/teamSharedSetup.ts';
import { cardSecretNamesOf } from '../agent-requests/secrets.ts';
import { userSkillsOf } from '../bot-contents/skills.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { OWN_FACTS } from './ownMemories.ts';

export const PROPOSED_FILES = [
  { name: 'Price list.pdf', description: 'Asked about most weeks', sizeBytes: 182_000 },
  { name: 'Logo rules.md', description: 'Used for every proof', sizeBytes: 4_300 },
];

export const PROPOSED_ROUTINES = [
  {
    id: 'team-digest',
    name: 'Friday digest',
    description: 'Fridays at 15:00',
    prompt: 'Sum up the team’s week.',
    trigger: { type: 'cron', schedule: '0 15 * * 5' },
    plugins: ['calendar'],
  },
];

/** Everything that a Bot proposes to take into a team. */
export function proposedSlotsOf(account: CloudAccount): SetupSlot[] {
  const skills = userSkillsOf(account).map(({ name, description }) => ({ name, description }));
  const status = 'proposed';
  return [
    {
      kind: 'memories',
      status,
      toTeam: OWN_FACTS.map(({ text }) => text),
      themes: OWN_FACTS.map(({ theme }) => theme),
      titles: OWN_FACTS.map(({ title }) => title),
    },
    {
      kind: 'plugins',
      status,
      plugins: ['calendar', 'drive'],
      suggestions: ['almanac'],
      reasons: { calendar: 'The Friday digest reads it', drive: 'Where the proofs are kept' },
    },
    {
      kind: 'skills',
      status: skills.length > 0 ? status : 'empty',
      skills: skills.slice(0, 2),
      suggestions: skills.slice(2),
    },
    { kind: 'files', status, files: PROPOSED_FILES },
    {
      kind: 'secrets',
      status,
      secrets: ['PRINT_SHOP_KEY', ...cardSecretNamesOf(account)],
      reasons: { PRINT_SHOP_KEY: 'Places orders with the print shop' },
    },
    { kind: 'automations', status, automations: PROPOSED_ROUTINES },
  ];
}
