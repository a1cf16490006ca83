import type { HandlerContext } from '@connectrpc/connect';
import {
  OrvoBotTemplateVisibility as Visibility,
  SkillsAndTemplatesMethods,
} from '../../proto/duzaziru/v1/skills_and_templates_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { recordOf } from '../bots/botRecord.ts';
import { createBot, introduce } from '../bots/creation.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { teamsOf } from '../world/teams.ts';
import { ONBOARDING_ID, sampleTemplates } from './samples.ts';
import { type CloudTemplate, noSuchTemplate, recipeOf, templatesOf } from './templates.ts';

const onWireAs = { public: Visibility.PUBLIC, team: Visibility.TEAM };

function onWire(template: CloudTemplate) {
  const { versions, visibility, createdAtMs, updatedAtMs, drafted: __, ...facts } = template;
  const { description: _, ...look } = recipeOf(template, facts.activeVersion ?? versions.length).profile;
  return {
    ...facts,
    ...look,
    published: facts.activeVersion !== undefined,
    visibility: onWireAs[visibility],
    createdAtMs: BigInt(createdAtMs),
    updatedAtMs: BigInt(updatedAtMs),
  };
}

const areTeammates = (one: CloudAccount, other: CloudAccount) =>
  one === other || teamsOf(one).all.some(({ id }) => teamsOf(other).all.some((team) => team.id === id));

export function templateMethods({ accounts, clock, objectStore }: CloudParts) {
  const own = (context: HandlerContext) => templatesOf(callerOf(context));
  const now = () => Math.floor(clock.now());

  const recipeUrl = (reader: CloudAccount, template: CloudTemplate, version: number) => {
    const bytes = Buffer.from(JSON.stringify(recipeOf(template, version)));
    return objectStore.signRead(
      reader,
      reader.files.put({ agentId: 'templates', name: 'recipe.json', bytes }),
    ).url;
  };

  /** Finds the template behind a link. Nobody can open a draft. */
  const opened = (reader: CloudAccount, shareId: string) => {
    const owned = accounts.all().flatMap((owner) => {
      const creatorName = `${owner.identity.firstName} ${owner.identity.lastName}`.trim();
      return templatesOf(owner).all.map((template) => ({ template, creatorName, owner }));
    });
    const isWanted = ({ template }: { template: CloudTemplate }) => template.shareId === shareId;
    const ofAccount = owned.find(isWanted);
    const found = ofAccount ?? sampleTemplates.find(isWanted);
    const version = found?.template.activeVersion;
    if (!found || version === undefined) throw noSuchTemplate();
    if (ofAccount?.template.visibility === 'team' && !areTeammates(ofAccount.owner, reader))
      throw new Refused('forbidden', 'This template is for its owner’s team.');
    return { ...found, version };
  };

  return backendMethods('OrvoBotService', SkillsAndTemplatesMethods, {
    listOrvoBotTemplates: (_, context) => ({ templates: own(context).all.map(onWire) }),
    getOrvoBotTemplateForSourceAgent({ sourceAgentId }, context) {
      const template = own(context).ofBot(sourceAgentId);
      return template ? { template: onWire(template) } : {};
    },
    getOrvoBotTemplateExportPolicy: (_, context) => ({ hasTeam: teamsOf(callerOf(context)).all.length > 0 }),
    getOrvoBotTemplateVersion({ shareId, version }, context) {
      const template = own(context).required(shareId);
      const blobGetUrl = recipeUrl(callerOf(context), template, version);
      const waiting = version === template.versions.length ? template.drafted : undefined;
      return {
        version,
        active: version === template.activeVersion,
        blobGetUrl,
        visibility: onWireAs[(waiting ?? template).visibility],
      };
    },
    activateOrvoBotTemplateVersion: ({ shareId, version }, context) => ({
      template: onWire(own(context).activate(shareId, version, now())),
    }),
    setOrvoBotTemplateVisibility(request, context) {
      const visibility: CloudTemplate['visibility'] =
        request.visibility === Visibility.PUBLIC ? 'public' : 'team';
      // The choice also applies to a version that isn't published yet.
      const { drafted } = own(context).required(request.shareId);
      const chosen = { visibility, drafted: drafted && { ...drafted, visibility } };
      return { template: onWire(own(context).change(request.shareId, chosen, now())) };
    },
    deleteOrvoBotTemplate({ shareId }, context) {
      own(context).remove(shareId);
      return {};
    },
    getOrvoBotTemplateImportDetails({ shareId }, context) {
      const { template, creatorName, version } = opened(callerOf(context), shareId);
      const { sourceAgentId: _, ...shown } = onWire(template);
      return {
        template: shown,
        blobGetUrl: recipeUrl(callerOf(context), template, version),
        expectedActiveVersion: version,
        creatorDisplayName: creatorName,
      };
    },
    createOrvoBotAgentFromTemplate({ shareId, agentId, expectedActiveVersion }, context) {
      const account = callerOf(context);
      const { template, version } = opened(account, shareId);
      if (version !== (expectedActiveVersion ?? version))
        throw new Refused('conflict', 'The template has changed since you opened it.');
      const bot = createBot(account, {
        ...recipeOf(template, version).profile,
        id: agentId,
        runsOn: 'server',
      });
      const setupHandledByServer = shareId === ONBOARDING_ID;
      if (setupHandledByServer) introduce(account, bot);
      return { agent: recordOf(bot), setupHandledByServer };
    },
  });
}
