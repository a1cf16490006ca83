import { randomUUID } from 'node:crypto';
import { OrvoBotTeamsConsentResult as Consent } from '../../proto/duzaziru/v1/teams_app_pb.js';
import type { CloudParts } from '../parts.ts';
import type { OwnedBot } from '../sharing/grants.ts';
import { consentPage, type ConsentPage, expiredPage } from '../sign-in/consentPage.ts';
import { page } from '../sign-in/loginPage.ts';
import type { WebsitePages } from '../sign-in/website.ts';
import type { CloudAccount } from '../world/accounts.ts';
import {
  appOf,
  connect,
  ORGANIZATIONS,
  organizationNamed,
  type TeamsApp,
  teamsRecordOf,
} from './organizations.ts';

const REFUSALS: Record<string, Consent> = {
  decline: Consent.ACCESS_DENIED,
  'needs-admin': Consent.CONSENT_REQUIRED,
  conflict: Consent.GRANT_CONFLICT,
};

interface Asked extends OwnedBot {
  user: CloudAccount;
}

/** Microsoft's pages about a Bot, and the one on which an admin here enables Teams for their team. */
export function createTeamsPages({ clock, websiteUrl }: Pick<CloudParts, 'clock' | 'websiteUrl'>) {
  const asked = new Map<string, Asked>();
  const states = new Map<string, string>();
  const linking = new Map<string, CloudAccount>();
  /** Why attempts to connect have failed. */
  const refusals = new Map<string, Consent>();

  const pathWith = (path: string, state: string) => `${path}#${new URLSearchParams({ state })}`;
  /** The same path each time, since every reading of an app's state names it. */
  const pathFor = (path: string) => (about: Asked) => {
    const key = [path, about.bot.id, about.owner.identity.userId, about.user.identity.userId].join();
    const state = states.get(key) ?? randomUUID();
    states.set(key, state);
    asked.set(state, about);
    return pathWith(path, state);
  };
  const done = (title: string) => page({ title, lead: 'You can close this page and go back to Orvo Bot.' });
  const organizations = Object.fromEntries(ORGANIZATIONS.map(({ id, name }) => [id, name]));

  /** Asks `question`, and then shows the title that `answered` gives, or else an expired page. */
  const asking =
    (question: ConsentPage, answered: (answer: string, about: Asked, state: string) => string | null) =>
    (posted: URLSearchParams | null) => {
      if (!posted) return consentPage(question);
      const state = posted.get('state') ?? '';
      const about = asked.get(state);
      const title = about && answered(posted.get('answer') ?? '', about, state);
      if (!about || !title) return expiredPage();
      about.owner.bots.edit(about.bot.id, {});
      return done(title);
    };

  const pages: WebsitePages = {
    '/teams/enable': asking(
      {
        title: 'Enable Microsoft Teams for your team?',
        lead: 'Its Bots can then be added in the organizations that you pick.',
        answers: { all: 'Enable for both organizations', ...organizations, none: 'Let each manager pick' },
      },
      (answer, { owner, bot, user }) => {
        if (bot.team) teamsRecordOf(user).enabledTeamIds.push(bot.team.id);
        for (const { id } of ORGANIZATIONS)
          if (answer === 'all' || answer === id) connect(owner, user, id, clock.now());
        return 'Microsoft Teams is enabled';
      },
    ),

    '/teams/consent': asking(
      {
        title: 'Let Orvo Bot add apps to Microsoft Teams?',
        lead: 'Pick the account. Coast Path asks its admin first.',
        answers: {
          ...organizations,
          decline: 'Don’t allow',
          'needs-admin': 'Only an admin may allow this',
          conflict: 'Somebody else has allowed it already',
          leave: 'Leave before the end',
        },
      },
      (answer, { owner, user }, nonce) => {
        const organization = organizationNamed(answer);
        if (!organization) {
          refusals.set(nonce, REFUSALS[answer] ?? Consent.OTHER);
          return 'Nothing was connected';
        }
        connect(owner, user, organization.id, clock.now());
        return `Orvo Bot may add apps in ${organization.name}`;
      },
    ),

    '/teams/everybody': asking(
      {
        title: 'Let everybody connect Orvo Bot?',
        lead: 'You answer as an admin of Harbour Studio.',
        answers: { allow: 'Allow' },
      },
      (_, { owner, user }) => {
        connect(owner, user, 'harbour-365', clock.now());
        return 'Everybody may connect Orvo Bot';
      },
    ),

    '/teams/admin': asking(
      {
        title: 'The Bot in your organization',
        lead: 'You answer as its admin. What happens to the app?',
        answers: {
          approve: 'Approve it',
          deny: 'Refuse it',
          remove: 'Remove it',
          hold: 'Keep it from answering, by a rule',
          outdate: 'Let it become out of date',
        },
      },
      (answer, { owner, bot }) => {
        const { apps, rejections } = teamsRecordOf(owner);
        const app = apps[bot.id];
        if (!app) return null;
        if (answer === 'deny') {
          delete apps[bot.id];
          rejections[bot.id] = 'We add no new apps before the summer.';
          return 'The app was refused';
        }
        const changes: Record<string, Partial<TeamsApp>> = {
          approve: { status: 'installed' },
          remove: { status: 'removed-there' },
          hold: { isHeldByPolicy: true },
          outdate: { needsUpdate: true },
        };
        Object.assign(app, changes[answer]);
        return 'Done';
      },
    ),

    '/teams/app': asking(
      {
        title: 'Add the Bot to a team',
        lead: 'Teams asks where it should answer.',
        answers: { studio: 'Studio', everyone: 'Everyone, if its owner agrees' },
      },
      (answer, about) => {
        const name = answer === 'everyone' ? 'Everyone' : 'Studio';
        const app = appOf(about);
        if (!app) return null;
        const others = app.teams.filter(({ id }) => id !== answer);
        app.teams = [...others, { id: answer, name, addedAtMs: answer === 'everyone' ? 0 : clock.now() }];
        return `The Bot was added to ${name}`;
      },
    ),

    '/teams/link'(posted) {
      if (!posted)
        return consentPage({
          title: 'Is this you in Microsoft Teams?',
          lead: 'Pick the organization.',
          answers: organizations,
        });
      const user = linking.get(posted.get('state') ?? '');
      const organization = organizationNamed(posted.get('answer') ?? '');
      if (!user || !organization) return expiredPage();
      teamsRecordOf(user).linkedAtMs[organization.id] = clock.now();
      return done('Your accounts are linked');
    },
  };

  const urlFor = (path: string) => {
    const toPath = pathFor(path);
    return (about: Asked) => websiteUrl() + toPath(about);
  };
  return {
    pages,
    enablePath: pathFor('/teams/enable'),
    everybodyUrl: urlFor('/teams/everybody'),
    adminUrl: urlFor('/teams/admin'),
    appUrl: urlFor('/teams/app'),
    startConsent(about: Asked) {
      const nonce = randomUUID();
      asked.set(nonce, about);
      return { nonce, consentUrl: websiteUrl() + pathWith('/teams/consent', nonce) };
    },
    refusalOf: (nonce: string | undefined) => refusals.get(nonce ?? '') ?? Consent.UNSPECIFIED,
    linkUrl(user: CloudAccount) {
      const state = randomUUID();
      linking.set(state, user);
      return websiteUrl() + pathWith('/teams/link', state);
    },
  };
}

export type TeamsPages = ReturnType<typeof createTeamsPages>;
