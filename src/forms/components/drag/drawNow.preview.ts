export { drawNow } from './drawNow.web';
