export { lockScroll } from './scrollLock.web';
