/** In a browser gestures find their way without a root, and the first page does without their library. */
export { View as GestureRoot } from 'react-native';
