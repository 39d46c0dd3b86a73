// The page must stand in the app's table before the app starts.
import './page'
import '@/main'
