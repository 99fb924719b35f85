/*
 * Gives the isolated page one global object, through which it makes requests that are answered,
 * sends events that are not, and listens on a fixed set of channels.
 */
import { contextBridge, ipcRenderer } from 'electron'

const channels = new Set(['focused', 'blured', 'will-quit', 'app-dispatch'])

/** All that a page has of the machine. */
contextBridge.exposeInMainWorld('electronBridge', {
  clientConfig: () => ipcRenderer.invoke('client-config'),
  clientConfigStorage: (operation: string, value?: string) =>
    ipcRenderer.invoke('client-config-storage', operation, value),
  clientConfigBackups: (options: unknown) => ipcRenderer.invoke('preserve-backups', options),
  sendEvent: (data: unknown) => ipcRenderer.send('event', data),
  // Any other channel is ignored without an error, and Electron's event object is not handed on.
  receive: (channel: string, forward: (channel: string, data: unknown) => void) => {
    if (channels.has(channel)) ipcRenderer.on(channel, (_event, data: unknown) => forward(channel, data))
  },
})
