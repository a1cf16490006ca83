export { CalendarEventEntry as default } from '../../calendar/CalendarEventCard.tsx';
