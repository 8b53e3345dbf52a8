/** Pictures are numbers in React Native, whatever the bundler makes of them. */
declare module '*.svg' {
  const picture: number;
  export default picture;
}
