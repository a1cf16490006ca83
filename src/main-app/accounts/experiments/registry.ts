import { UPDATE_TRACKS } from '../../../contracts/host/updateStatus.ts';
import { isJsonValue } from '../../../foundation/validate/json.ts';
import { choice, flag, nonEmptyText, number, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../../foundation/validate/payload.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import {
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
  rpcRecord,
  rpcString,
} from '../../../foundation/validate/rpcValidator.ts';
import { type FeatureFlag, FLAGS } from './featureGates.ts';
import { type ValueSet, valueSet } from './valueSet.ts';

/** Evaluated for this client, so that its users can be told apart by what they got. */
const clientExperiment = <Value extends object>(values: ValueSet<Value>) => ({ client: true, ...values });
const onOrOff = clientExperiment(valueSet({ enabled: flag }, { enabled: false }));
const treatment = choice('', 'control', 'treatment');

const EXPERIMENTS = {
  model_picker_experiments: clientExperiment(
    valueSet(
      {
        promote_first_party_variant: choice(
          'control',
          'orvo_primary',
          'pinned_selection',
          'grouped_auto_expand',
        ),
        effort_first_variant: choice('control', 'treatment'),
        effort_first_compact_model_ids: rpcArray(text),
      },
      {
        promote_first_party_variant: 'control',
        effort_first_variant: 'control',
        effort_first_compact_model_ids: ['orvo-4.5', 'orvo-4.6'],
      },
    ),
  ),
  lumtor_projects_nudges: clientExperiment(
    valueSet(
      {
        many_prs: treatment,
        compactions: treatment,
        multi_day: treatment,
        local_and_cloud: treatment,
        subagents: treatment,
        queued_messages: treatment,
        pinned_chat: treatment,
        chat_icon: treatment,
        chat_reference: treatment,
      },
      {
        many_prs: '',
        compactions: '',
        multi_day: '',
        local_and_cloud: '',
        subagents: '',
        queued_messages: '',
        pinned_chat: '',
        chat_icon: '',
        chat_reference: '',
      },
    ),
  ),
  tamb_group_chat_discouragement: clientExperiment(valueSet({ policy: nonEmptyText }, { policy: 'control' })),
  tamb_invite_teammates_placement: clientExperiment(
    valueSet({ placement: nonEmptyText }, { placement: 'control' }),
  ),
  tamb_onboarding_job_role: onOrOff,
  tamb_onboarding_role_use_case_bots: onOrOff,
  tamb_onboarding_connector_step: onOrOff,
  orvo_bot_shopping_try_on: onOrOff,
};

const modelAvailability = rpcObject({
  lifecycle: choice('off', 'default-on', 'default-off', 'hidden', 'end-of-life', 'internal'),
  pickerDisplayName: rpcOptional(rpcNullable(nonEmptyText)),
  upgradeModelId: rpcOptional(rpcNullable(nonEmptyText)),
});

const json = payloadMatching('JSON value', isJsonValue);
const jsonRecord = payloadMatching('record', isUnknownRecord);
const copy = valueSet({ texts: rpcRecord(rpcString()) }, { texts: {} });
/** Address templates by colour scheme. */
const mapTiles = valueSet({ tiles: rpcRecord(rpcString()) }, { tiles: {} });

/** Pages get all of them but the first three. */
const DYNAMIC_CONFIGS = {
  /** Which builds of the app its users get, and which they can't use any more. Empty and 0 decide nothing. */
  tamb_desktop_updates: valueSet(
    { managedTrack: choice('', ...UPDATE_TRACKS), minimumVersion: text, longestBuildAgeDays: number },
    { managedTrack: '', minimumVersion: '', longestBuildAgeDays: 0 },
  ),
  tamb_egress_tunnel_private_destinations: valueSet({ rules: rpcArray(json) }, { rules: [] }),
  tamb_skill_publish_desktop_session: valueSet({ enabled: flag }, { enabled: true }),
  tamb_share_bot_export_policy: valueSet({ enabled: flag }, { enabled: true }),
  tamb_usage_breakdown: valueSet({ enabled: flag }, { enabled: true }),
  tamb_feedback_support_email_only: valueSet({ enabled: flag }, { enabled: false }),
  orvo_bot_places_map: mapTiles,
  orvo_bot_hotels_map: mapTiles,
  tamb_connect_apps_collapse: valueSet({ enabled: flag }, { enabled: false }),
  orvo_bot_training_opt_in_upsell_copy: copy,
  orvo_bot_data_sharing_settings_copy: copy,
  tamb_tasks_config: valueSet({ settings: jsonRecord }, { settings: {} }),
  tamb_model_availability: valueSet({ models: rpcRecord(modelAvailability) }, { models: {} }),
};

export const RENDERER_DYNAMIC_CONFIGS = [
  'tamb_share_bot_export_policy',
  'tamb_usage_breakdown',
  'tamb_feedback_support_email_only',
  'orvo_bot_places_map',
  'orvo_bot_hotels_map',
  'tamb_connect_apps_collapse',
  'orvo_bot_training_opt_in_upsell_copy',
  'orvo_bot_data_sharing_settings_copy',
  'tamb_tasks_config',
] as const satisfies readonly (keyof typeof DYNAMIC_CONFIGS)[];

/** Everything that can be switched from outside, with the values that come with the app. */
export const EXPERIMENTS_REGISTRY = { FLAGS, EXPERIMENTS, DYNAMIC_CONFIGS };

export type ExperimentName = keyof typeof EXPERIMENTS;
export type DynamicConfigName = keyof typeof DYNAMIC_CONFIGS;
export type ExperimentParams<Name extends ExperimentName> = (typeof EXPERIMENTS)[Name]['fallbackValues'];
export type DynamicConfig<Name extends DynamicConfigName> = (typeof DYNAMIC_CONFIGS)[Name]['fallbackValues'];
export type { FeatureFlag };
