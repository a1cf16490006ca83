export { SlackOfferEntry as default } from '../../../slack/SlackOfferEntry.tsx';
