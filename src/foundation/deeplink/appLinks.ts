import { attemptSync } from '../attemptSync.ts';
import { parseAgentId } from '../model/bots/agentId.ts';
import { AGENT_PANE_TABS, WEBHOOK_FIELDS } from '../model/bots/agentPane.ts';
import { NATIVE_PLUGIN_IDS } from '../model/connectors/nativePlugins.ts';
import { slackThreadForms } from '../model/connectors/slackThread.ts';
import { payloadMatching } from '../validate/payload.ts';
import { rpcOptional } from '../validate/rpcValidator.ts';
import { DeepLinkBuildError } from './errors.ts';
import { deepLinkRoute } from './route.ts';
import { routeString } from './routeParam.ts';
import { SETTINGS_IDS, type SettingsAnchorId } from './settingsAnchors.ts';
import { type DeepLink, declareDeepLinkSurface } from './surface.ts';

const agentId = payloadMatching('agent id', (value): value is string => parseAgentId(value) !== null);
/** The ids of tasks, automations and vault items are the backend's; they only have to be one plain word. */
const plainId = routeString({ pattern: /[^\s/\\]+/, maxDecodedLength: 200 });
const errorWord = rpcOptional(routeString(/[a-z_]{1,64}/));

const codeHostState = (host: string) =>
  routeString(new RegExp(`mivren_orvo_bot_${host}_v1\\.[0-9a-f]{32}\\.[0-9a-f]{32}`));
const shortCode = rpcOptional(routeString(/[A-Za-z0-9_-]{1,200}/));
const longCode = rpcOptional(routeString(/[A-Za-z0-9._-]{1,1800}/));

/** The links that lead into the app. Whoever builds or reads one does it here. */
export const appLinks = declareDeepLinkSurface({
  authority: 'app',
  schemes: ['orvobot', 'tamb'],
  maxUrlLength: 2048,
  routes: {
    agent: deepLinkRoute('/v1/agent', { id: agentId }),
    'agent-invite': deepLinkRoute('/v1/agent-invite', {
      id: agentId,
      token: routeString({ maxDecodedLength: 128 }),
    }),
    'bot-template': deepLinkRoute('/v1/bot-template', {
      id: routeString(/[A-Za-z0-9_-]{21}/),
      open: rpcOptional(routeString({ oneOf: ['1'] })),
    }),
    marketplace: deepLinkRoute('/v1/marketplace', {
      tab: rpcOptional(routeString({ oneOf: ['plugins', 'bots'] })),
      id: rpcOptional(routeString({ pattern: /[a-z0-9](?:[a-z0-9.-]*[a-z0-9])?/, maxDecodedLength: 128 })),
    }),
    'plugin-add': deepLinkRoute('/v1/plugin/add', {
      id: routeString(/\d{1,19}/),
      team: rpcOptional(routeString(slackThreadForms.team)),
      channel: rpcOptional(routeString(slackThreadForms.channel)),
      threadTs: rpcOptional(routeString(slackThreadForms.threadTs)),
    }),
    'plugin-native': deepLinkRoute('/v1/plugin/native', { id: routeString({ oneOf: NATIVE_PLUGIN_IDS }) }),
    'github-connect-callback': deepLinkRoute('/v1/github-connect-callback', {
      state: codeHostState('github'),
      code: shortCode,
      installationId: rpcOptional(routeString(/[1-9]\d{0,18}/)),
      setupAction: rpcOptional(routeString({ oneOf: ['install', 'update', 'request'] })),
      error: errorWord,
    }),
    'gitlab-connect-callback': deepLinkRoute('/v1/gitlab-connect-callback', {
      state: codeHostState('gitlab'),
      code: shortCode,
      error: errorWord,
    }),
    'bitbucket-connect-callback': deepLinkRoute('/v1/bitbucket-connect-callback', {
      state: codeHostState('bitbucket'),
      code: longCode,
      error: errorWord,
    }),
    'azure-devops-connect-callback': deepLinkRoute('/v1/azure-devops-connect-callback', {
      state: codeHostState('azure_devops'),
      code: longCode,
      error: errorWord,
    }),
    'onepassword-oauth-callback': deepLinkRoute('/v1/onepassword-oauth-callback', {
      state: routeString(/[A-Za-z0-9_-]{32,64}/),
      code: rpcOptional(routeString({ maxDecodedLength: 1024 })),
      error: errorWord,
      // Begins with the four characters by which the provider marks its tokens.
      integrationKey: rpcOptional(routeString(/[a-z]{3}_[A-Za-z0-9_=-]{1,1536}/)),
    }),
    'onepassword-approval-callback': deepLinkRoute('/v1/onepassword-approval-callback', {
      accessRequestId: routeString({ maxDecodedLength: 256 }),
      status: routeString({ oneOf: ['authorized', 'denied', 'cancelled', 'error'] }),
      error: errorWord,
    }),
    open: deepLinkRoute('/v1/open'),
    prompt: deepLinkRoute('/v1/prompt', {
      id: rpcOptional(agentId),
      text: routeString({ pattern: /[^]*\S[^]*/, maxDecodedLength: 2000 }),
    }),
    'create-team-bot': deepLinkRoute('/v1/create-team-bot'),
    referral: deepLinkRoute('/v1/referral'),
    messages: deepLinkRoute('/v1/messages'),
    texting: deepLinkRoute('/v1/texting', { t: rpcOptional(routeString({ maxDecodedLength: 128 })) }),
    settings: deepLinkRoute('/v1/settings', { id: routeString({ oneOf: SETTINGS_IDS }) }),
    thread: deepLinkRoute('/v1/thread', { agent: rpcOptional(agentId), id: plainId }),
    task: deepLinkRoute('/v1/task', { agent: rpcOptional(agentId), id: plainId }),
    vault: deepLinkRoute('/v1/vault', { id: plainId }),
    sidebar: deepLinkRoute('/v1/sidebar', {
      target: rpcOptional(routeString({ oneOf: WEBHOOK_FIELDS })),
      automation: rpcOptional(plainId),
      agent: rpcOptional(agentId),
      tab: rpcOptional(routeString({ oneOf: AGENT_PANE_TABS })),
    }),
  },
});

export type AppLink = DeepLink<(typeof appLinks)['routes']>;

export const parseDeepLinkUrl = appLinks.parse;

export const TAMB_OPEN_DEEP_LINK_URL = appLinks.buildUrl('open');

export const buildTambSettingsDeepLinkUrl = (id: SettingsAnchorId): string =>
  appLinks.buildUrl('settings', { id });

/** Null for an id that no Bot can have. */
export function buildTambAgentDeepLinkUrl(id: string): string | null {
  const built = attemptSync(() => appLinks.buildUrl('agent', { id }));
  if (built.ok) return built.value;
  if (built.error instanceof DeepLinkBuildError) return null;
  throw built.error;
}
