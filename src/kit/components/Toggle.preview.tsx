export { Toggle } from './Toggle.web';
