import type { TemplateExportPayload } from '../../../contracts/host/botTemplates.ts';
import { shareId } from '../../../contracts/coordinator/methods/templates.ts';
import { templateShareUrl } from '../../../foundation/deeplink/templateLinks.ts';
import { isAvatarColor } from '../../../foundation/model/bots/avatarColors.ts';
import { isAvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';
import { type BotRecipe, recipeLists } from '../../../foundation/model/bots/botRecipe.ts';
import {
  nonBlankText,
  nonEmptyText,
  positiveInteger,
  text,
  textMatching,
} from '../../../foundation/validate/namedValidators.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type { OrvoBotTemplate } from '../../../proto/duzaziru/v1/skills_and_templates_pb.js';
import { timesOf } from './templateView.ts';

const lists = rpcObject(recipeLists);
const payload = rpcObject({
  expectedActiveVersion: positiveInteger,
  instructions: text,
  view: rpcObject({
    shareId,
    name: nonEmptyText,
    avatarShape: textMatching('avatar shape', isAvatarShape),
    avatarColor: textMatching('avatar colour', isAvatarColor),
    description: nonEmptyText,
    shareUrl: nonEmptyText,
    creatorName: rpcOptional(nonBlankText),
  }),
});

const isActivePublishedTemplateView = (view: unknown, expectedActiveVersion: unknown) =>
  isUnknownRecord(view) &&
  view.version === expectedActiveVersion &&
  view.activeVersion === expectedActiveVersion &&
  view.active === true &&
  view.published === true &&
  view.sourceAgentId == null &&
  lists.check(view, []).ok;

const isTemplateExportPayload = (value: unknown): value is TemplateExportPayload =>
  isUnknownRecord(value) &&
  payload.check(value, []).ok &&
  isActivePublishedTemplateView(value.view, value.expectedActiveVersion);

export interface TemplateExportSource {
  template: OrvoBotTemplate;
  recipe: BotRecipe;
  expectedActiveVersion: number;
  creatorName: string;
}

/** Null unless this is the active version of a published template, and all of it can be shown. */
export function buildTemplateExportPayload(source: TemplateExportSource): TemplateExportPayload | null {
  const { template, expectedActiveVersion } = source;
  if (!template.published || template.activeVersion !== expectedActiveVersion) return null;
  const { profile, ...content } = source.recipe;
  const creatorName = source.creatorName.trim();
  const built = {
    expectedActiveVersion,
    instructions: profile.description.trim(),
    view: {
      shareId: template.shareId,
      name: profile.name,
      avatarShape: profile.avatarShape ?? template.avatarShape,
      avatarColor: profile.avatarColor ?? template.avatarColor,
      description: template.description.trim(),
      shareUrl: templateShareUrl(template.shareId),
      version: expectedActiveVersion,
      activeVersion: expectedActiveVersion,
      active: true,
      published: true,
      ...(creatorName && { creatorName }),
      ...content,
      ...timesOf(template),
    },
  };
  return isTemplateExportPayload(built) ? built : null;
}
