export { ReasonCard as default } from '../../../device-permissions/ReasonCard.tsx';
