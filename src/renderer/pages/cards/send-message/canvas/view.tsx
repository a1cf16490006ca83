export { PageCardInMessage as default } from '../../../inline/PageCardInMessage.tsx';
