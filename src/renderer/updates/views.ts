// What `lateViews.tsx` loads together.
export { UpdateDot } from './UpdateDot.tsx';
export { UpdateMenuItem } from './UpdateMenuItem.tsx';
export { UpdateNotices } from './UpdateNotices.tsx';
export { UpdatePill } from './UpdatePill.tsx';
