/** For words that begin a line: many languages write months and weekdays small. */
export const upperFirst = ([first = '', ...others]: string): string => first.toLocaleUpperCase() + others.join('');
