export { DeviceToolPermissionEntry as default } from '../../../device-permissions/DeviceToolPermissionEntry.tsx';
