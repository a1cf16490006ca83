// A link to the settings as a whole shows their first pane.
export { GeneralSettingsView as default } from '../../general/GeneralSettingsView.tsx';
