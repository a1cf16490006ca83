import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import { ANALYTICS_EVENT_CATALOG } from '../../contracts/host/telemetry/events/analytics.ts';
import { hashText } from '../../foundation/hashText.ts';
import { brandedOrInvalidId, type TelemetryValue } from '../../foundation/log/telemetryValues.ts';
import { plainFieldsOf } from './plainFields.ts';

type AnalyticsEvent = keyof typeof ANALYTICS_EVENT_CATALOG;

/** What people did in the app, as the analysis takes it. */
export type Engagement = [event: AnalyticsEvent, properties: Record<string, TelemetryValue>];

type ArtifactEngagement = ArgsOf<'reportArtifactEngagement'>;
type ArtifactRef = Extract<ArtifactEngagement, { action: 'opened' }>['ref'];

/** A document's own id can be made of its title. */
const artifactOf = (ref: ArtifactRef) => ({
  artifactType: ref.artifactType,
  artifactId: hashText(ref.artifactType === 'canvas' ? ref.canvasId : `${ref.storeId}/${ref.documentId}`),
});
const idsOf = (fields: object) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [
      name,
      name.endsWith('Id') ? brandedOrInvalidId(value) : value,
    ]),
  );

function artifactEngagements(report: ArtifactEngagement): [AnalyticsEvent, object][] {
  switch (report.action) {
    case 'mini_chat_toggled':
    case 'mini_chat_reply_read': {
      const { action, subject, ...fields } = report;
      const about = {
        subjectKind: subject.kind,
        ...(subject.kind === 'page' && { artifactId: artifactOf(subject.ref).artifactId }),
      };
      const event = action === 'mini_chat_toggled' ? 'tamb.mini_chat.toggled' : 'tamb.mini_chat.reply_read';
      return [[event, { ...about, ...fields }]];
    }
    case 'opened': {
      const { action: _action, ref, ageMinutes, ...place } = report;
      const artifact = artifactOf(ref);
      const age = ageMinutes === null ? {} : { ageMinutes };
      const opened: [AnalyticsEvent, object] = ['tamb.artifact.opened', { ...artifact, ...place, ...age }];
      return report.surface === 'library' && ageMinutes !== null
        ? [opened, ['tamb.artifact.revisited_from_library', { ...artifact, ageMinutes }]]
        : [opened];
    }
    case 'link_copied':
      return [
        [
          'tamb.artifact.link_copied',
          { ...artifactOf(report.ref), visibility: report.visibility, method: 'copy' },
        ],
      ];
    default: {
      const { action, ref, ...fields } = report;
      return [[`tamb.artifact.${action}`, { ...artifactOf(ref), ...fields }]];
    }
  }
}

function suggestionEngagement(report: ArgsOf<'reportBotSuggestions'>): object {
  if (report.action === 'hidden') return { ...report, surface: 'info_pane', scope: 'section' };
  const { row, ...fields } = report;
  const isOfModel = row.source === 'side_model';
  return {
    ...fields,
    surface: 'info_pane',
    suggestionId: hashText(`${report.agentId}/${isOfModel ? row.suggestionId : row.source}`),
    source: row.source,
    ...(isOfModel && { icon: row.icon }),
  };
}

const CREATION_EVENTS = {
  menu_opened: 'tamb.bot_create.menu_opened',
  create_started: 'tamb.bot_create.started',
  create_failed: 'tamb.bot_create.failed',
  browse_opened: 'tamb.bot_create.browse_opened',
  shared_bot_added: 'tamb.bot_create.shared_bot_added',
} as const;

const engagement = (event: AnalyticsEvent, fields: object): Engagement => [
  event,
  plainFieldsOf(idsOf(fields)),
];

/** The events that each report of what somebody did becomes. */
export const ENGAGEMENTS = {
  reportArtifactEngagement: (report) =>
    artifactEngagements(report).map(([event, fields]) => engagement(event, fields)),
  reportBotCreate: ({ action, ...fields }) => [engagement(CREATION_EVENTS[action], fields)],
  reportBotShare({ action, ...fields }) {
    const { failure, ...others } = { failure: undefined, ...fields };
    return [engagement(`tamb.bot_share.${action}`, { ...others, ...(failure && { reason: failure }) })];
  },
  reportBotSuggestions: (report) => [engagement('tamb.bot_suggestions', suggestionEngagement(report))],
  reportDiagramRendered: (report) => [
    engagement('tamb.diagram.rendered', { fallbackReason: 'none', ...report }),
  ],
  reportReferral(report) {
    const { action, ...fields } = report;
    if (action === 'code_created') return [engagement('tamb.desktop.bonfire.code_created', fields)];
    if (action === 'code_shared') return [engagement('tamb.desktop.referral_code_shared', fields)];
    return [
      engagement('tamb.desktop.referral_page_viewed', {
        ...fields,
        eligible: report.reason !== 'ineligible',
      }),
    ];
  },
  // The service reads the fields of this one as the pages name them.
  reportTrainingOptIn: ({ kind, ...fields }) => [
    [`tamb.training_opt_in_upsell.${kind}`, plainFieldsOf(fields, String)],
  ],
} as const satisfies {
  [Method in
    | 'reportArtifactEngagement'
    | 'reportBotCreate'
    | 'reportBotShare'
    | 'reportBotSuggestions'
    | 'reportDiagramRendered'
    | 'reportReferral'
    | 'reportTrainingOptIn']: (report: ArgsOf<Method>) => Engagement[];
};
