import { externalDocLinkOf, githubFileLinksOf } from '../../foundation/model/links/externalDocLinks.ts';
import { HOUR_MS } from '../../foundation/timing/durations.ts';
import { putCanvas } from '../pages/canvases.ts';
import type { Script, Turn } from '../scripted-bot/turn.ts';
import type { Accounts } from '../world/accounts.ts';
import { nameOf, setTeams, teamsOf } from '../world/teams.ts';
import { noteTouched } from './libraryDocs.ts';

const TOUCHED = [
  ['https://docs.google.com/document/d/1printfairplan2027/edit', 'Stall plan, shared with Ida'],
  ['https://docs.google.com/spreadsheets/d/1paperquotes2027x/edit#gid=0', 'Paper quotes'],
  ['https://linear.app/press/issue/FAIR-12/order-the-boards', 'Order the boards'],
  ['https://harbourpress.atlassian.net/wiki/spaces/FAIR/pages/4711/Opening+hours', 'Opening hours'],
  // Without a title of its own
  ['https://github.com/harbour-press/posters/pull/7'],
] as const;
const TOOL_CALL = {
  owner: 'harbour-press',
  repo: 'posters',
  branch: 'main',
  files: [{ path: 'labels/moth.md' }],
};

/** A page that a teammate has made with the Bot and shared. */
function shareTeammatesPage({ account, speaker, now }: Turn, accounts: Accounts): string | null {
  const team = teamsOf(account).all[0];
  const person = team?.people?.find(({ userId }) => userId !== account.identity.userId);
  if (!team || !person) return null;
  const teammate = accounts.ofEmail(person.email);
  if (!teamsOf(teammate).all.some(({ id }) => id === team.id)) setTeams(teammate, [team]);
  const page = { title: 'How we wrap posters', script: '', makerId: speaker.id, assets: {} };
  Object.assign(putCanvas(teammate, page, now()), { visibility: 'team', isOpenToTeam: true });
  return nameOf(teammate);
}

/**
 * `library`: the Bot touches documents in other services. `library 5000`: it touches that many, and makes as many
 * pages. `library team`: a teammate shares a page.
 */
export const libraryScript =
  (accounts: Accounts): Script =>
  (turn) => {
    const { account, speaker, rest } = turn;
    if (rest === 'team') {
      const name = shareTeammatesPage(turn, accounts);
      return turn.say(name ? `${name} has shared a page with the team.` : 'You have no teammates here.');
    }
    const count = Number(rest) || 0;
    const known = TOUCHED.flatMap(([url, title]) => {
      const link = externalDocLinkOf(url);
      return link ? [{ ...link, ...(title && { title }) }] : [];
    });
    const made = githubFileLinksOf(TOOL_CALL).map((link) => ({ ...link, isMade: true }));
    const more = Array.from({ length: count }, (_, index) => ({
      provider: 'google-document' as const,
      id: `proof-${index + 1}`,
      url: `https://docs.google.com/document/d/proof-${index + 1}`,
      title: `Proof ${index + 1}`,
    }));
    noteTouched(account, speaker.id, [...known, ...made, ...more], (index) => turn.now() - index * HOUR_MS);
    for (const index of more.keys())
      putCanvas(
        account,
        { title: `Sheet ${index + 1}`, script: '', makerId: speaker.id, assets: {} },
        turn.now() - index * HOUR_MS,
      );
    return turn.say(
      count === 0 ? 'I’ve looked through the papers for the fair.' : `I’ve filed ${count} proofs.`,
    );
  };
