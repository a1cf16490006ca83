export { ComputersSettingsPane as default } from '../../../../computer/settings/ComputersSettingsPane.tsx';
