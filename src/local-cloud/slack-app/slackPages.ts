import { randomUUID } from 'node:crypto';
import { OrvoBotSlackConnectFailureKind as Failure } from '../../proto/duzaziru/v1/slack_app_pb.js';
import type { CloudParts } from '../parts.ts';
import type { OwnedBot } from '../sharing/grants.ts';
import { consentPage, expiredPage } from '../sign-in/consentPage.ts';
import { page } from '../sign-in/loginPage.ts';
import type { WebsitePages } from '../sign-in/website.ts';
import { type SlackApp, slackOf, WORKSPACES, workspaceNamed } from './workspaces.ts';

const AUTHORIZE = '/slack/authorize';
const REQUEST = '/slack/request';
const WORKSPACE = '/slack/workspace';

const FAILURES: Record<string, Failure> = {
  cancel: Failure.CANCELLED,
  organization: Failure.ORG_INSTALL,
  'other-account': Failure.WRONG_MIVREN_ACCOUNT,
};

const asKept = ({ owner, bot }: OwnedBot) => `${owner.identity.authId}/${bot.id}`;

/** Slack's pages about a Bot's app, as its user and as the workspace's admin see them. */
export function createSlackPages({ clock, websiteUrl }: Pick<CloudParts, 'clock' | 'websiteUrl'>) {
  const asked = new Map<string, OwnedBot>();
  const failures = new Map<string, Failure | 'approval'>();
  const urlOf = (path: string, owned: OwnedBot) => {
    const state = randomUUID();
    asked.set(state, owned);
    return `${websiteUrl()}${path}#${new URLSearchParams({ state })}`;
  };
  const done = (title: string) => page({ title, lead: 'You can close this page and go back to Orvo Bot.' });
  const tell = ({ owner, bot }: OwnedBot) => owner.bots.edit(bot.id, {});

  const authorizing = {
    title: 'Let Orvo Bot add apps to Slack?',
    lead: 'Pick the workspace. Coast Path asks its admin first, and Tidewater is busy.',
    answers: {
      ...Object.fromEntries(WORKSPACES.map(({ id, name }) => [id, name])),
      cancel: 'Don’t allow',
      organization: 'The whole organization',
      'other-account': 'Answer as somebody else',
      approval: 'A workspace that Mivren has to approve',
    },
  };
  const managing = {
    title: 'Orvo Bot’s app in your workspace',
    lead: 'What happens to it?',
    answers: {
      remove: 'Its admin removes it',
      disconnect: 'Slack no longer lets Orvo Bot in',
      outdate: 'There is a new version of it',
    },
  };

  const pages: WebsitePages = {
    [AUTHORIZE](posted) {
      if (!posted) return consentPage(authorizing);
      const owned = asked.get(posted.get('state') ?? '');
      if (!owned) return expiredPage();
      const answer = posted.get('answer') ?? '';
      const workspace = workspaceNamed(answer);
      if (!workspace) {
        failures.set(
          asKept(owned),
          answer === 'approval' ? answer : (FAILURES[answer] ?? Failure.INCOMPLETE),
        );
        return done('Nothing was connected');
      }
      const slack = slackOf(owned.owner);
      slack.authorisedAtMs[workspace.id] = Math.max(
        clock.now(),
        (slack.authorisedAtMs[workspace.id] ?? 0) + 1,
      );
      const app = slack.apps[owned.bot.id];
      if (app?.workspaceId === workspace.id) delete app.isUnreachable;
      tell(owned);
      return done(`Orvo Bot may add apps to ${workspace.name}`);
    },

    [REQUEST](posted) {
      if (!posted)
        return consentPage({
          title: 'Ask your admin?',
          lead: 'They decide which apps the workspace has.',
          answers: { send: 'Send the request' },
        });
      const state = posted.get('state') ?? '';
      const owned = asked.get(state);
      const apps = owned && slackOf(owned.owner).apps;
      const app = owned && apps?.[owned.bot.id];
      if (!owned || !apps || app?.status !== 'pending') return expiredPage();
      switch (posted.get('answer')) {
        case 'approve':
          app.status = 'installed';
          tell(owned);
          return done('The app was added');
        case 'deny':
          delete apps[owned.bot.id];
          slackOf(owned.owner).denials[owned.bot.id] = { workspaceId: app.workspaceId, atMs: clock.now() };
          tell(owned);
          return done('The app was refused');
        default:
          app.requestFiledAtMs ??= clock.now();
          tell(owned);
          return consentPage({
            title: 'Your admin was asked',
            lead: 'Here, you can also answer in their place.',
            answers: { approve: 'Approve as the admin', deny: 'Refuse as the admin' },
            state,
          });
      }
    },

    [WORKSPACE](posted) {
      if (!posted) return consentPage(managing);
      const owned = asked.get(posted.get('state') ?? '');
      const app = owned && slackOf(owned.owner).apps[owned.bot.id];
      if (!owned || !app) return expiredPage();
      const changes: Record<string, Partial<SlackApp>> = {
        remove: { isRemovedInSlack: true },
        disconnect: { isUnreachable: true },
        outdate: { needsUpdate: true },
      };
      Object.assign(app, changes[posted.get('answer') ?? '']);
      tell(owned);
      return done('Done');
    },
  };

  return {
    pages,
    /** Starts a new attempt, so earlier failures no longer count. */
    authorizeUrl(owned: OwnedBot) {
      failures.delete(asKept(owned));
      return urlOf(AUTHORIZE, owned);
    },
    requestUrl: (owned: OwnedBot) => urlOf(REQUEST, owned),
    workspaceUrl: (owned: OwnedBot) => urlOf(WORKSPACE, owned),
    failureOf(owned: OwnedBot) {
      const failure = failures.get(asKept(owned));
      if (failure === undefined) return {};
      return failure === 'approval'
        ? { mivrenApprovalRequired: { slackTeamId: 'T0NEW' } }
        : { connectFailure: { kind: failure } };
    },
  };
}

export type SlackPages = ReturnType<typeof createSlackPages>;
