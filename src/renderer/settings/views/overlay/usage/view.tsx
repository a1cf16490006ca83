export { UsageSettingsView as default } from '../../../../usage/pane/UsageSettingsView.tsx';
