import { NavigationContext } from '@react-navigation/native';
import { use } from 'react';
import type { ScreenNavigation } from './go';

/** The screen that a view stands on, also in a sheet above it. None in browsers, where it is made anew each time. */
export const useScreen = (): ScreenNavigation | undefined => use(NavigationContext) as ScreenNavigation | undefined;
