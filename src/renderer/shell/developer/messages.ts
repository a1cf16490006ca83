import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  developer: 'Developer',
  on: 'On',
  off: 'Off',
  default: 'Default',
  overridden: '{value}, overridden',
  clearOverride: 'Clear override',
  clearOverrides: 'Clear overrides',
  openInConsole: 'Open in Statsig',

  featureFlags: 'Feature Flags…',
  refreshFlags: 'Refresh Flags',
  setAllBundled: 'Set All Flags to Bundled Values',
  clearAllFlags: 'Clear All Overrides ({count})',

  experiments: 'Experiments…',
  noGroup: 'No group',
  refreshExperiments: 'Refresh Experiments',
  clearAllExperiments: 'Clear All Experiment Overrides ({count})',
  valueFor: 'Type a value for {name} (JSON)',
  typeValue: 'Type a value',
  current: 'Current: {value}',
  setTo: 'Set to {value}',

  importTemplate: 'Import Template',
  templatePlaceholder: 'Paste template link or share ID',
  pasteTemplate: 'Paste a template link',
  templateHint: 'A template link or share ID',
});
