import { start } from './lifecycle/start'

start()
