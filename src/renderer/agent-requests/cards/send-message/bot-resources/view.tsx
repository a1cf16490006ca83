export { BotResourcesCard as default } from '../../../BotResourcesCard.tsx';
