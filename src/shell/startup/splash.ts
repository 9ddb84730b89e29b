const element = (id: string) => document.getElementById(id);

/** Shows on the splash screen what the start is waiting for. */
export function setSplashText(text: string) {
  element('splash-screen-text')?.replaceChildren(text);
}

export function hideSplash() {
  element('splash-screen')?.remove();
}
