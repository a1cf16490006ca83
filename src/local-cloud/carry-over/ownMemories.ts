import { DAY_MS } from '../../foundation/timing/durations.ts';
import { MemoriesAndFilesMethods } from '../../proto/duzaziru/v1/memories_and_files_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { requireIn } from '../bot-contents/contentAccess.ts';
import { type Fact, teamMemoriesOf } from '../bot-contents/memories.ts';
import { requireServerBot } from '../bots/botRecord.ts';
import type { CloudParts } from '../parts.ts';
import { requireBotFor } from '../sharing/botAccess.ts';

/** What every Bot on the server remembers of its user. */
export const OWN_FACTS = [
  { theme: 'How we work', title: 'Monday planning', text: 'The week is planned on Mondays at ten.' },
  { theme: 'How we work', title: 'Two rounds of changes', text: 'A job includes two rounds of changes.' },
  { theme: 'How we work', title: 'Proofs as PDF', text: 'Proofs go out as PDF, never as pictures.' },
  { theme: 'Clients', title: 'The bakery', text: 'The bakery on Quay Street wants everything in green.' },
  { theme: 'Clients', title: 'The ferry company', text: 'The ferry company pays late, but always pays.' },
  { theme: '', title: 'The good printer', text: 'The good printer is the one by the window.' },
  { theme: '', title: 'Dentist', text: 'The dentist’s appointments are on Thursdays.', isPersonal: true },
];

const wireOf = (fact: Fact) => ({ ...fact, learnedAtMs: BigInt(fact.learnedAtMs) });

export function ownMemoryMethods({ clock }: CloudParts) {
  const facts = OWN_FACTS.map(({ text, isPersonal }, index) => ({
    fact: { factId: `own-fact-${index}`, text, learnedAtMs: Math.round(clock.now()) - (index + 2) * DAY_MS },
    isPersonal,
  }));
  return backendMethods('OrvoBotService', MemoriesAndFilesMethods, {
    listOrvoBotUserBotMemories({ agentId }, context) {
      requireServerBot(callerOf(context), agentId);
      return { memories: facts.map(({ fact }) => wireOf(fact)) };
    },
    promoteOrvoBotMemoriesToTeam({ agentId, factIds }, context) {
      const { owner, bot } = requireBotFor(callerOf(context), agentId, 'manage');
      const team = teamMemoriesOf(owner, bot.id);
      const asked = [...new Set(factIds)].map((id) => requireIn(facts, ({ fact }) => fact.factId === id));
      const shareable = asked.filter(({ isPersonal }) => !isPersonal).map(({ fact }) => fact);
      const known = shareable.filter((fact) => team.some(({ text }) => text === fact.text));
      const created = shareable.filter((fact) => !known.includes(fact));
      team.push(...created);
      return {
        created: created.map(wireOf),
        alreadyInTeam: known.map(wireOf),
        keptPrivateCount: asked.length - shareable.length,
      };
    },
  });
}
