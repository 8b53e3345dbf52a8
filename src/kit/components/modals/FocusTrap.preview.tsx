export { FocusTrap } from './FocusTrap.web';
