import { Code } from '@connectrpc/connect';
import {
  AUTO_OPEN_REFUSED,
  IMPORT_ACCESS_DENIED,
  TAMB_BOT_TEMPLATE_NOT_FOUND,
  type TemplateExportPolicy,
} from '../../../contracts/coordinator/methods/templates.ts';
import {
  BOT_TEMPLATE_IMPORT_ENTRY_AUTO_OPEN_LINK,
  type TemplateImportEntry,
} from '../../../foundation/deeplink/templateLinks.ts';
import {
  OrvoBotTemplateImportEntry,
  OrvoBotTemplateVisibility,
} from '../../../proto/duzaziru/v1/skills_and_templates_pb.js';
import { isConnectError, ignoreNotFound } from '../../accounts/backend/connectErrors.ts';
import type { ServerRequests } from '../../hostArea.ts';
import type { PhotoReference } from '../clients/agentFacts.ts';
import { requireField } from '../clients/botClient.ts';
import { refusedAction } from '../server-bots/actions/actionFailure.ts';
import { checkedRequests } from '../server-bots/actions/checkedRequests.ts';
import { toServerAgentRecord } from '../server-bots/serverAgentRecord.ts';
import type { ServerRosters } from '../server-bots/serverRosters.ts';
import { fetchBotRecipe } from './fetchBotRecipe.ts';
import { templateService } from './templateService.ts';
import { toSharedTemplateView, VISIBILITY_NAMES } from './templateView.ts';

const VISIBILITIES = { public: OrvoBotTemplateVisibility.PUBLIC, team: OrvoBotTemplateVisibility.TEAM };
const IMPORT_ENTRIES = {
  chat_link: OrvoBotTemplateImportEntry.CHAT_LINK,
  auto_open_link: OrvoBotTemplateImportEntry.AUTO_OPEN_LINK,
};
const REACHES = new Map<string, TemplateExportPolicy['reach']>([
  ['all', 'anyone'],
  ['team_only', 'team'],
]);

function refuseAsMissing(error: unknown): never {
  if (isConnectError(error, Code.NotFound))
    throw refusedAction(error.rawMessage, TAMB_BOT_TEMPLATE_NOT_FOUND);
  throw error;
}

function refuseCreation(error: unknown, entry: TemplateImportEntry | undefined): never {
  if (entry === BOT_TEMPLATE_IMPORT_ENTRY_AUTO_OPEN_LINK && isConnectError(error, Code.FailedPrecondition))
    throw refusedAction(AUTO_OPEN_REFUSED, AUTO_OPEN_REFUSED);
  if (isConnectError(error, Code.PermissionDenied))
    throw refusedAction(IMPORT_ACCESS_DENIED, IMPORT_ACCESS_DENIED);
  return refuseAsMissing(error);
}

interface TemplateActionsDeps {
  rosters: ServerRosters;
  photoOf: PhotoReference;
  language(): string;
}

/** Templates are the backend's, wherever their Bot lives. None of this wakes the box. */
export const templateActions = ({ rosters, photoOf, language }: TemplateActionsDeps): ServerRequests =>
  checkedRequests({
    async listBotTemplates(_, { access }) {
      const { service, callOptions } = templateService(access);
      const { templates } = await service().listOrvoBotTemplates({}, callOptions);
      return templates.map((template) => toSharedTemplateView(template));
    },
    async getBotTemplateForSourceAgent(request, { access }) {
      const { service, callOptions } = templateService(access);
      const { template } = await service().getOrvoBotTemplateForSourceAgent(request, callOptions);
      return template ? toSharedTemplateView(template, template.activeVersion) : null;
    },
    async getBotTemplateVersion({ shareId, version }, { access }) {
      const { service, callOptions } = templateService(access);
      // A version's own record says nothing of its template, such as whether that is published.
      const [{ blobGetUrl, active, visibility }, { templates }] = await Promise.all([
        service().getOrvoBotTemplateVersion({ shareId, version }, callOptions).catch(refuseAsMissing),
        service().listOrvoBotTemplates({}, callOptions),
      ]);
      const template = templates.find((listed) => listed.shareId === shareId);
      if (!template) throw refusedAction('There is no such template.', TAMB_BOT_TEMPLATE_NOT_FOUND);
      const { profile, ...content } = await fetchBotRecipe(blobGetUrl);
      const { description, ...look } = profile;
      const view = toSharedTemplateView(template, version);
      const isDraft = version > (template.activeVersion ?? 0);
      const draftVisibility = isDraft ? VISIBILITY_NAMES.get(visibility) : undefined;
      return {
        ...view,
        ...look,
        ...content,
        active,
        instructions: description.trim(),
        ...(draftVisibility && { draftVisibility }),
      };
    },
    async publishBotTemplate(request, { access }) {
      const { service, callOptions } = templateService(access);
      const reply = await service()
        .activateOrvoBotTemplateVersion(request, callOptions)
        .catch(refuseAsMissing);
      const template = requireField('ActivateOrvoBotTemplateVersion', 'template', reply.template);
      return toSharedTemplateView(template, request.version);
    },
    async setBotTemplateVisibility({ shareId, visibility }, { access }) {
      const { service, callOptions } = templateService(access);
      const request = { shareId, visibility: VISIBILITIES[visibility] };
      const reply = await service().setOrvoBotTemplateVisibility(request, callOptions).catch(refuseAsMissing);
      return toSharedTemplateView(requireField('SetOrvoBotTemplateVisibility', 'template', reply.template));
    },
    async deleteBotTemplate(request, { access }) {
      const { service, callOptions } = templateService(access);
      await ignoreNotFound(service().deleteOrvoBotTemplate(request, callOptions));
      return null;
    },
    async getBotTemplateExportPolicy(_, { access }) {
      const { service, callOptions } = templateService(access);
      const { exportPolicy, hasTeam } = await service().getOrvoBotTemplateExportPolicy({}, callOptions);
      // A policy that this version doesn't know may forbid anything.
      return { reach: REACHES.get(exportPolicy || 'all') ?? 'nobody', hasTeam: hasTeam === true };
    },
    async createAgentFromTemplate({ importEntry, ...wanted }, { access }) {
      const { service, callOptions } = templateService(access);
      const request = {
        ...wanted,
        language: language(),
        ...(importEntry && { importEntry: IMPORT_ENTRIES[importEntry] }),
      };
      const reply = await rosters
        .outdatedBy(service().createOrvoBotAgentFromTemplate(request, callOptions))
        .catch((error: unknown) => refuseCreation(error, importEntry));
      const agent = requireField('CreateOrvoBotAgentFromTemplate', 'agent', reply.agent);
      return {
        agent: { ...toServerAgentRecord(agent, { photoOf }) },
        setup: {
          isHandledByServer: reply.setupHandledByServer,
          isConversationalSetup: reply.conversationalSetupEnabled,
          isTrustedSource: reply.gettingStartedTrusted,
        },
      };
    },
  });
