/** Pictures are numbers in React Native, whatever the bundler makes of them. */
declare module '*.svg' {
  const picture: number;
  export default picture;
}

declare module '*.woff2' {
  const address: string;
  export default address;
}

declare module '*.mp3' {
  const sound: number;
  export default sound;
}

declare module '*.wav' {
  const sound: number;
  export default sound;
}

declare module '*.ttf' {
  const face: number;
  export default face;
}
