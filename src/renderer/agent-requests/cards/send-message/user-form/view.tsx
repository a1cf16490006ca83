export { UserFormEntry as default } from '../../../user-form/UserFormCard.tsx';
