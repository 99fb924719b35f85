/*
 * Starts the worker on the global scope that it runs in.
 */
import { startWorker } from './worker'

startWorker(self)
