/** Of what a screen asked for. It is `failed` only while nothing else is known. */
export type LoadState = 'loading' | 'ready' | 'failed';
