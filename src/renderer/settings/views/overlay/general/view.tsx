export { GeneralSettingsView as default } from '../../../general/GeneralSettingsView.tsx';
