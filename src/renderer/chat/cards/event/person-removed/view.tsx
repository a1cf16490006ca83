export { EventLabel as default } from '../../../entry-views/system-events/EventLabel.tsx';
