/** The title bar, the tabs and the drawer around all pages, and their dialogs. */
export default `
Wrong Date|Falsches Datum|Fecha incorrecta|Date incorrecte
The date of this device is wrong. Please correct it in the settings of the device, and check the dates of what you entered last.|Das Datum dieses Geräts ist falsch. Bitte stellen Sie es in den Einstellungen des Geräts richtig und prüfen Sie, unter welchem Datum Ihre letzten Einträge stehen.|La fecha de este dispositivo es incorrecta. Corríjala en los ajustes del dispositivo y compruebe las fechas de lo último que ha introducido.|La date de cet appareil est incorrecte. Corrigez-la dans les réglages de l'appareil et vérifiez les dates de vos dernières saisies.
Password not accepted|Passwort nicht angenommen|Contraseña no aceptada|Mot de passe refusé
Your office does not accept your password any more. If you have changed it on another device, please type the new one. Until then your work stays on this device: nothing is sent or received.|Ihr Büro nimmt Ihr Passwort nicht mehr an. Wenn Sie es auf einem anderen Gerät geändert haben, geben Sie bitte das neue ein. Bis dahin bleibt Ihre Arbeit auf diesem Gerät: Es wird nichts gesendet und nichts empfangen.|Su oficina ya no acepta su contraseña. Si la ha cambiado en otro dispositivo, escriba la nueva. Hasta entonces su trabajo se queda en este dispositivo: no se envía ni se recibe nada.|Votre bureau n'accepte plus votre mot de passe. Si vous l'avez changé sur un autre appareil, saisissez le nouveau. D'ici là, votre travail reste sur cet appareil : rien n'est envoyé ni reçu.
Tavu does not open inside another page. Please open it at its own address.|Tavu öffnet sich nicht in einer anderen Seite. Bitte öffnen Sie es unter seiner eigenen Adresse.
Please wait|Bitte warten|Espere|Veuillez patienter
Please choose|Bitte wählen|Elija|Veuillez choisir
Progress|Fortschritt|Progreso|Progression
New messages|Neue Nachrichten|Mensajes nuevos|Nouveaux messages
Barcode|Barcode|Código de barras|Code-barres
NA|Entfällt|No procede|Sans objet
Nothing found for "%1".|Nichts gefunden für „%1“.|No se encontró nada para «%1».|Rien trouvé pour « %1 ».
There is no help for this page yet.|Zu dieser Seite gibt es noch keine Hilfe.|Aún no hay ayuda para esta página.|Il n'y a pas encore d'aide pour cette page.
Thanks, I understand|Danke, verstanden|Gracias, entendido|Merci, compris
Show me next time|Nächstes Mal wieder zeigen|Mostrar la próxima vez|Montrer la prochaine fois
Don't show me any more help|Keine Hilfe mehr zeigen|No mostrar más ayuda|Ne plus montrer d'aide
Check Internet|Internet prüfen|Compruebe Internet|Vérifier Internet
There is no internet connection. Please connect to the internet.|Es gibt keine Internetverbindung. Bitte verbinden Sie sich mit dem Internet.|No hay conexión a Internet. Conéctese a Internet.|Pas de connexion à Internet. Veuillez vous connecter.
Ignore|Ignorieren|Ignorar|Ignorer
Check Internet and database|Internet und Datenbank prüfen|Compruebe Internet y la base de datos|Vérifier Internet et la base de données
There is no Brantlow database connection. Please check the connection to the database, or the internet.|Die Datenbank von Brantlow ist nicht erreichbar. Bitte prüfen Sie die Verbindung zur Datenbank oder zum Internet.|No hay conexión con la base de datos de Brantlow. Compruebe la conexión con la base de datos o con Internet.|La base de données Brantlow est injoignable. Vérifiez la connexion à la base de données ou à Internet.
Error|Fehler|Error|Erreur
This window could not be shown. Please close it and try again.|Dieses Fenster konnte nicht angezeigt werden. Bitte schließen Sie es und versuchen Sie es noch einmal.|No se pudo mostrar esta ventana. Ciérrela e inténtelo de nuevo.|Cette fenêtre n'a pas pu s'afficher. Fermez-la et réessayez.
Please copy the error message displayed here and email it to your Brantlow support coordinator. Restart the app and try again in a few minutes. If the problem persists, please contact your system administrator.|Bitte kopieren Sie diese Fehlermeldung und senden Sie sie per E-Mail an Ihren Ansprechpartner bei Brantlow. Starten Sie die App neu und versuchen Sie es in einigen Minuten noch einmal. Bleibt der Fehler, wenden Sie sich an Ihren Administrator.
Oops! An unrecoverable error may have occured.|Es ist wohl ein schwerer Fehler aufgetreten.
An error was encountered during startup. The application will now exit.|Beim Start ist ein Fehler aufgetreten. Die App wird beendet.
Application Error|Fehler der App
Device Full|Gerät voll
This device is full. Please delete photos or apps that you do not need, then try again.|Dieses Gerät ist voll. Bitte löschen Sie Fotos oder Apps, die Sie nicht brauchen, und versuchen Sie es noch einmal.
Some data on this device is damaged. Please close the app and open it again: it repairs what it can.|Einige Daten auf diesem Gerät sind beschädigt. Bitte schließen Sie die App und öffnen Sie sie wieder: Sie repariert, was sie kann.
Try again|Erneut versuchen
This could not be done. Please try again.|Das hat nicht geklappt. Bitte versuchen Sie es noch einmal.
Something went wrong|Etwas ist schiefgegangen
This page belongs to a job. Please choose the job first.|Diese Seite gehört zu einem Auftrag. Bitte wählen Sie ihn zuerst.
Find a job|Auftrag suchen
Configuring Database.|Die Datenbank wird eingerichtet.
Offline|Ohne Netz
Alert|Hinweis
Warning|Warnung
Exit|Beenden
Open|Öffnen
Remove|Entfernen
Create|Anlegen
Update|Ändern
Previous|Zurück
Select All|Alle auswählen
On|Ein
Off|Aus
Under Construction|In Arbeit
Under Construction . . .|In Arbeit . . .
Filter|Filter
Last: |Zuletzt: 
Canvas is not supported|Zeichnen ist auf diesem Gerät nicht möglich
Validation Failed:\\n\\n    - %1\\n|Bitte prüfen:\\n\\n    - %1\\n
`;
