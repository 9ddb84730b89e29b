import { appInfo } from './app-info';

/** Puts a text on the clipboard. */
export async function copyText(text: string) {
  if (appInfo.platform === 'web') await navigator.clipboard.writeText(text);
  // the module, not the plugin: a plugin answers to every name, including `then`
  else await (await import('@capacitor/clipboard')).Clipboard.write({ string: text });
}
