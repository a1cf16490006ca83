export { UpdatesPane as default } from '../../../../updates/UpdatesPane.tsx';
