/** Its own types bring those of Node.js along, with which the app's `setTimeout` no longer compiles. */
declare module 'pdfmake/build/pdfmake.js' {
  const pdfMake: any;
  export default pdfMake;
}
