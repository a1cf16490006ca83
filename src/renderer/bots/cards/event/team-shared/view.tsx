export { TeamCarryOverCard as default } from '../../../carry-over/TeamCarryOverCard.tsx';
