export { LocalToolPermissionEntry as default } from '../../../local-tools/LocalToolPermissionEntry.tsx';
